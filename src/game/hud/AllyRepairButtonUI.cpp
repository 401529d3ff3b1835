#include "game/hud/AllyRepairButtonUI.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/Combatant.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/travel/view/MapPillButton.h"

AllyRepairButtonUI& AllyRepairButtonUI::AddTo(UiRect& hud) {
  UiRect& place = UiRect::Add(hud, "AllyRepairButton");
  auto& control = place.object().Add<AllyRepairButtonUI>();
  UiButton& button =
      HudUi::Btn("AllyRepair", place, "card", {0.16f, 0.45f, 0.32f, 0.95f}, {control, [] { Repair(); }});
  button.rect().Stretch();
  UiLabel& label =
      HudUi::Txt("Label", button.rect(), "", 20, HudUi::TextColor, {TextSide::Center, TextHeight::Middle});
  label.style.minSize = 12;
  label.rect().Stretch(8, 2, 8, 2);
  control.button_ = button;
  control.label_ = label;
  button.object().SetActive(false);
  return control;
}

NetworkIdentity* AllyRepairButtonUI::Eligible() {
  const auto* own = OfOwnShip<PlayerRepairOnline>();
  const Combatant* target = own ? own->Sibling<PlayerTargeting>()->CurrentTarget() : nullptr;
  return target && !own->WhyNotRepair(target->identity()) ? &target->identity() : nullptr;
}

void AllyRepairButtonUI::Repair() {
  if (NetworkIdentity* ally = Eligible())
    OfOwnShip<PlayerRepairOnline>()->ToServer<&PlayerRepairOnline::CmdRepairAlly>(NetworkRef::To(ally));
}

void AllyRepairButtonUI::OnFrame() {
  const double now = Clock::Current().UnscaledTime();
  if (now < nextRefresh_) return;
  nextRefresh_ = now + 0.2;
  const bool isOffered = Eligible() != nullptr;
  button_->object().SetActive(isOffered);
  if (!isOffered) return;
  const double wait = OfOwnShip<PlayerRepairOnline>()->nextAllyRepairTime - Clock::Current().NetworkTime();
  button_->isInteractable = wait <= 0;
  label_->text = wait > 0 ? Format(HudUi::L("Müttefik tamiri ({0} sn)", "Ally repair ({0} s)"),
                                   std::lround(std::ceil(wait)))
                          : HudUi::L("Müttefiki Tamir Et", "Repair Ally");
  PlaceAboveOffers();
}

// Over the bars, and over what the map offers there.
void AllyRepairButtonUI::PlaceAboveOffers() {
  UiRect& rect = *Sibling<UiRect>();
  float lower = 250;
  for (const MapPillButton* pill : scene().All<MapPillButton>())
    lower = std::max(lower, rect.Parent()->FromScreen(pill->button().rect().ScreenArea().max).y -
                                rect.Parent()->Area().min.y + 12);
  rect.Put({0.5f, 0}, {0.5f, 0}, {0, lower}, {260, 44});
}
