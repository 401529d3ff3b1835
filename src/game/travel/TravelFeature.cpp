#include "engine/Object.h"
#include "game/Feature.h"
#include "game/travel/MapTransitionOnline.h"
#include "game/travel/view/HarborWindow.h"
#include "game/travel/view/HuntMapLeaveButtonUI.h"
#include "game/travel/view/MapChangeButtonUI.h"
#include "game/travel/view/MapTitleUI.h"
#include "game/travel/view/WorldMapUI.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<MapTransitionOnline>();
}

void AddToScreen(Scene& sea, UiRect& hud) {
  MapTitleUI::AddTo(hud);
  MapChangeButtonUI::AddTo(hud);
  HuntMapLeaveButtonUI::AddTo(hud);
  WorldMapUI::AddTo(hud);
  HarborWindow::AddTo(sea);
}

}  // namespace

extern const Feature TravelFeature = {.addToShip = AddToShip, .addToScreen = AddToScreen};
