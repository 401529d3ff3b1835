/*
 * Builds the button for changing maps and keeps it in step with what the player's own ship is
 * offered. OnFrame asks MapTransitionOnline for the current offer and sets visibility, lock and
 * text from it. A click and the key both end in TriggerIfVisible, which passes the wish on;
 * whether the ship really changes maps is decided elsewhere.
 */
#include "game/maps/MapChangeButtonUI.h"

#include "engine/Input.h"
#include "game/hud/InputBlocker.h"
#include "game/hud/UiKit.h"
#include "game/localization/HudUi.h"
#include "game/maps/MapTransitionOnline.h"
#include "net/Network.h"

namespace {

// Null while the player has no ship, which callers must expect on any frame.
MapTransitionOnline* OwnTransition() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  return ship ? ship->object().Get<MapTransitionOnline>() : nullptr;
}

}  // namespace

MapChangeButtonUI& MapChangeButtonUI::AddTo(UiRect& hud) {
  UiRect& place = UiRect::Add(hud, "MapChange");
  place.Put({0.5f, 0}, {0.5f, 0}, {0, 250}, {340, 44});
  // The control sits on the outer place and not on the button, because OnFrame switches the
  // button's object off and on.
  auto& control = place.object().Add<MapChangeButtonUI>();
  UiButton& button = HudUi::Btn("ChangeButton", place, "chip", {1, 1, 1, 1}, [&control] { control.TriggerIfVisible(); });
  button.rect().Stretch();
  UiImage& icon = HudUi::Img("Icon", button.rect(), "Icons/icon_map", {1, 1, 1, 1});
  icon.rect().Put({0, 0.5f}, {0, 0.5f}, {12, 0}, {30, 30});
  UiLabel& label = HudUi::Txt("Label", button.rect(), "", 17, HudUi::Gold, {TextSide::Center, TextHeight::Middle});
  label.style.bold = true;
  label.style.minSize = 12;
  label.rect().Stretch(44, 0, 46, 0);
  UiImage& key = HudUi::Img("Key", button.rect(), "chip", {1.25f, 1.15f, 0.9f, 1}, true);
  key.rect().Put({1, 0.5f}, {1, 0.5f}, {-10, 0}, {30, 26});
  HudUi::Txt("KeyText", key.rect(), "G", 15, {1, 1, 1, 1}, {TextSide::Center, TextHeight::Middle}).rect().Stretch();
  control.changeButton_ = button;
  control.label_ = label;
  button.object().SetActive(false);
  return control;
}

bool MapChangeButtonUI::TriggerIfVisible() {
  MapTransitionOnline* transition = OwnTransition();
  // Relies on the state that OnFrame set last, so a hidden or locked button can't be triggered by
  // the key either.
  if (!transition || !changeButton_->object().IsActive() || !changeButton_->isInteractable) return false;
  transition->ClientClickChangeMap();
  return true;
}

void MapChangeButtonUI::OnFrame() {
  const MapTransitionOnline* transition = OwnTransition();
  // Without a ship the default offer is used, the same that CurrentOffer gives away from an edge.
  const MapTransitionOnline::Offer offer = transition ? transition->CurrentOffer() : MapTransitionOnline::Offer{};
  changeButton_->object().SetActive(offer.isShown);
  if (!offer.isShown) return;
  // An empty locked text means free to go. Otherwise the text is the reason, shown on a button
  // that stays visible but can't be pressed.
  changeButton_->isInteractable = offer.locked.empty();
  label_->text = offer.locked.empty() ? HudUi::L("Haritayı değiştir", "Change map") : offer.locked;
  // Comes after the state is set, so the key acts on this frame's offer. Typing a G into a text
  // must not move the ship. The letter also stands on the button in AddTo, and both must change
  // together.
  if (Input::Current().WentDown("G") && !InputBlocker::IsTyping()) TriggerIfVisible();
}
