#include "game/travel/view/MapChangeButtonUI.h"

#include <algorithm>

#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/windows/HudElements.h"
#include "common/windows/InputBlocker.h"
#include "common/windows/MobileControls.h"
#include "common/windows/SleepsAtFirst.h"
#include "engine/Input.h"
#include "game/platform/SettingsControlsUI.h"
#include "game/social/SocialNet.h"
#include "game/travel/MapTransitionOnline.h"
#include "net/Network.h"

namespace {

MapTransitionOnline* OwnTransition() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  return ship ? ship->object().Get<MapTransitionOnline>() : nullptr;
}

}  // namespace

MapChangeButtonUI& MapChangeButtonUI::AddTo(UiRect& hud) {
  UiRect& place = UiRect::Add(hud, "MapChange");
  place.Put({0.5f, 0}, {0.5f, 0}, {0, 250}, {340, 44});
  auto& control = place.object().Add<MapChangeButtonUI>();
  MapPillButton& pill = MapPillButton::AddTo(place, "ChangeButton", "Icons/icon_map", 340, 46,
                                             {control, [&control] { control.TriggerIfVisible(); }});
  // What keeps the captain here must be read on bright water, too. Whatever meets the pointer does not pale.
  pill.label().isPointerTarget = true;
  pill.button().colors.disabled = {0.62f, 0.62f, 0.62f, 0.75f};
  UiImage& chip = HudUi::Img("Key", pill.button().rect(), "chip", {1.25f, 1.15f, 0.9f, 1}, true);
  chip.borderDivisor = 1.6f;
  chip.rect().Put({1, 0.5f}, {1, 0.5f}, {-10, 0}, {30, 26});
  UiLabel& key = HudUi::Txt("KeyText", chip.rect(), "", 15, {}, {TextSide::Center, TextHeight::Middle});
  key.style.bold = true;
  key.rect().Stretch();
  control.pill_ = pill;
  control.keyText_ = key;
  return control;
}

bool MapChangeButtonUI::TriggerIfVisible() {
  MapTransitionOnline* transition = OwnTransition();
  if (!transition || !pill_->object().IsActive() || !pill_->button().isInteractable) return false;
  transition->ClientClickChangeMap();
  return true;
}

void MapChangeButtonUI::ShowKey(const std::string& key) {
  keyText_->rect().Parent()->object().SetActive(!MobileControls::Enabled());
  keyText_->text = Utf16Prefix(key, 3);
  keyText_->rect().Parent()->sizeDelta.x = std::max(30.0f, keyText_->PreferredSize().x + 14);
}

void MapChangeButtonUI::OnFrame() {
  MapTransitionOnline* transition = OwnTransition();
  MapTransitionOnline::Offer offer = transition ? transition->CurrentOffer() : MapTransitionOnline::Offer{};
  // It comes below the ship, where fingers steer, and whoever leaves the map loses the duel and its stake.
  const auto& duel = SocialNet::Now().Duel;
  if (MobileControls::Enabled() && duel.active && duel.lossy) offer.isShown = false;
  if (offer.isShown && !pill_->object().IsActiveSelf()) SleepsAtFirst::Begin(object());
  pill_->object().SetActive(offer.isShown);
  const bool isAsked = SettingsControlsUI::WentDown("MapChange");
  if (!offer.isShown) {
    if (isAsked && transition) transition->ClientTellWhyNot();
    return;
  }
  pill_->button().isInteractable = offer.locked.empty();
  pill_->label().text = offer.locked.empty() ? HudUi::L("Haritayı değiştir", "Change map") : offer.locked;
  ShowKey(SettingsControlsUI::KeyToDisplay(SettingsControlsUI::GetSavedKey("MapChange")));
  if (isAsked) TriggerIfVisible();
}
