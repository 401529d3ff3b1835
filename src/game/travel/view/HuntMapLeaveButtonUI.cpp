#include "game/travel/view/HuntMapLeaveButtonUI.h"

#include "common/localization/HudUi.h"
#include "common/localization/LabelTexts.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/windows/SleepsAtFirst.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/travel/view/MapPillButton.h"
#include "net/Network.h"

HuntMapLeaveButtonUI& HuntMapLeaveButtonUI::AddTo(UiRect& hud) {
  constexpr float kWidth = 290;
  Object* tasks = hud.object().Find("Tasks/Column");
  UiRect& place = UiRect::Add(tasks ? *tasks->Get<UiRect>() : hud, "HuntMapLeave");
  place.Put({1, 1}, {1, 1}, {}, {kWidth, 44});
  place.object().MoveToFront();
  auto& control = place.object().Add<HuntMapLeaveButtonUI>();
  MapPillButton& pill = MapPillButton::AddTo(place, "LeaveButton", "Icons/icon_logout", kWidth, 18,
                                             {control, [&control] { control.OnLeaveButtonClicked(); }});
  pill.label().text = HudUi::L("Haritadan ayrıl", "Leave map");
  LiveText::Track(pill.label());
  pill.object().SetActive(true);
  control.SetVisible(false);
  MapLocationOnline::LocalMapChanged().Subscribe(control, [&control](const MapLocationOnline& ship) {
    control.SetVisible(MapRulesOnline::IsSpecialMap(ship.mapNumber, ship.mapLayer));
  });
  return control;
}

void HuntMapLeaveButtonUI::SetVisible(bool visible) {
  object().SetActive(visible);
  if (visible) SleepsAtFirst::Begin(object());
}

void HuntMapLeaveButtonUI::OnLeaveButtonClicked() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  auto* items = ship ? ship->object().Get<PlayerItemInventoryOnline>() : nullptr;
  if (items) items->ToServer<&PlayerItemInventoryOnline::CmdRequestLeaveHuntMap>();
}
