#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/social/PlayerInviteOnline.h"
#include "game/social/view/InvitePanelUI.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<PlayerInviteOnline>();
}

void AddToScreen(Scene& sea, UiRect&) {
  InvitePanelUI::AddTo(sea);
}

}  // namespace

extern const Feature InviteFeature = {.addToShip = AddToShip, .addToScreen = AddToScreen};
