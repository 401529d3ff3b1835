#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/social/PlayerInviteOnline.h"
#include "game/social/view/InvitePanelUI.h"

extern const Feature InviteFeature = {.addToShip = [](Object& ship) { ship.Add<PlayerInviteOnline>(); },
                                      .addToScreen = [](Scene& sea, UiRect&) { InvitePanelUI::AddTo(sea); }};
