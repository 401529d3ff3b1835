#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/store/PlayerPremiumOnline.h"
#include "game/store/PlayerRedeemOnline.h"
#include "game/store/RedeemCodes.h"
#include "game/store/TebexStore.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<PlayerPremiumOnline>();
  ship.Add<PlayerRedeemOnline>();
}

void AddToSea(Scene& sea) {
  sea.Add("TebexStore").Add<TebexStore>();
  sea.Add("RedeemCodes").Add<RedeemCodes>();
}

}  // namespace

extern const Feature StoreFeature = {.addToShip = AddToShip, .addToSea = AddToSea};
