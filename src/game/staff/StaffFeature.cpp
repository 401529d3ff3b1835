#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/ItemImageStore.h"
#include "game/staff/view/AdminPanelUI.h"
#include "game/staff/view/AdminSpectate.h"
#include "game/staff/view/ItemImageOverrides.h"
#include "game/staff/view/PlayerStatsTestInput.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<AdminSystem>();
  ship.Add<PlayerStatsTestInput>();
}

void AddToSea(Scene& sea) {
  sea.Add("ItemImageStore").Add<ItemImageStore>();
}

void AddToScreen(Scene& sea, UiRect& hud) {
  ItemImageOverrides::AddTo(sea);
  AdminPanelUI::AddTo(sea);
  AdminSpectate::AddTo(hud);
}

}  // namespace

extern const Feature StaffFeature = {
    .addToShip = AddToShip, .addToSea = AddToSea, .addToScreen = AddToScreen};
