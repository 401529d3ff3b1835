#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/store/GrantQueueWatcher.h"
#include "game/store/PlayerPremiumOnline.h"
#include "game/store/PlayerRedeemOnline.h"
#include "game/store/TebexStore.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<PlayerPremiumOnline>();
  ship.Add<PlayerRedeemOnline>();
}

void AddToSea(Scene& sea) {
  sea.Add("GrantQueue").Add<GrantQueueWatcher>();
  sea.Add("TebexStore").Add<TebexStore>();
}

}  // namespace

extern const Feature StoreFeature = {.addToShip = AddToShip, .addToSea = AddToSea};
