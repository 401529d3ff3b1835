#include "engine/Object.h"
#include "engine/Program.h"
#include "game/Feature.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerBoardingOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerDizzyEffectOnline.h"
#include "game/combat/PlayerFreezeEffectOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerRepairmanJohnOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerSlowEffectOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/combat/view/ShipSkinView.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<PlayerStatsOnline>();
  ship.Add<PlayerCombatOnline>();
  ship.Add<PlayerRepairOnline>();
  ship.Add<PlayerRepairmanJohnOnline>();
  ship.Add<PlayerBoardingOnline>();
  ship.Add<ShipSkinBonusManager>();
  ship.Add<PlayerShipSkinOnline>();
  ship.Add<PlayerTimedBuffOnline>();
  ship.Add<PlayerAmmoInventoryOnline>();
  ship.Add<PlayerHarpoonOnline>();
  ship.Add<PlayerSlowEffectOnline>();
  ship.Add<PlayerFreezeEffectOnline>();
  ship.Add<PlayerDizzyEffectOnline>();
  ship.Add<PlayerTargeting>();
  if (Program::Current().showsInterface) ship.Add<ShipSkinView>();
}

}  // namespace

extern const Feature CombatFeature = {.addToShip = AddToShip};
