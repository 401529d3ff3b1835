#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/islands/view/CastlePanelUI.h"
#include "game/islands/view/CastleVision.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<PlayerCastleOnline>();
}

void AddToScreen(Scene& sea, UiRect&) {
  CastlePanelUI::AddTo(sea);
  sea.Add("CastleVision").Add<CastleVision>();
}

}  // namespace

extern const Feature CastleFeature = {.addToShip = AddToShip, .addToScreen = AddToScreen};
