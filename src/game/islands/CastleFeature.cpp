#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/islands/view/CastlePanelUI.h"
#include "game/islands/view/CastleVision.h"

extern const Feature CastleFeature = {.addToShip = [](Object& ship) { ship.Add<PlayerCastleOnline>(); },
                                      .addToScreen =
                                          [](Scene& sea, UiRect&) {
                                            CastlePanelUI::AddTo(sea);
                                            sea.Add("CastleVision").Add<CastleVision>();
                                          }};
