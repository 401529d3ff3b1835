#include "game/travel/view/HuntMapLeaveButtonUI.h"

#include "common/localization/HudUi.h"
#include "common/localization/LabelTexts.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "net/Network.h"

HuntMapLeaveButtonUI& HuntMapLeaveButtonUI::AddTo(UiRect& hud) {
  UiRect& place = UiRect::Add(hud, "HuntMapLeave");
  place.Put({0.5f, 0}, {0.5f, 0}, {0, 306}, {300, 44});
  auto& control = place.object().Add<HuntMapLeaveButtonUI>();
  MapPillButton& pill = MapPillButton::AddTo(place, "LeaveButton", "Icons/icon_logout", 300, 18,
                                             {control, [&control] { control.OnLeaveButtonClicked(); }});
  pill.label().text = HudUi::L("Haritadan ayrıl", "Leave map");
  LiveText::Track(pill.label());
  control.pill_ = pill;
  MapLocationOnline::LocalMapChanged().Subscribe(control, [&control](const MapLocationOnline& ship) {
    control.SetVisible(MapRulesOnline::IsSpecialMap(ship.mapNumber, ship.mapLayer));
  });
  return control;
}

void HuntMapLeaveButtonUI::SetVisible(bool visible) {
  pill_->object().SetActive(visible);
}

void HuntMapLeaveButtonUI::OnLeaveButtonClicked() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  auto* items = ship ? ship->object().Get<PlayerItemInventoryOnline>() : nullptr;
  if (items) items->ToServer<&PlayerItemInventoryOnline::CmdRequestLeaveHuntMap>();
}
