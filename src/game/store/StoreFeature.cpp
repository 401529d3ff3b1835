#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/store/GrantQueueWatcher.h"
#include "game/store/LeaderboardWebSync.h"
#include "game/store/PlayerPremiumOnline.h"
#include "game/store/PlayerRedeemOnline.h"
#include "game/store/RedeemCodes.h"
#include "game/store/SiteAdminLink.h"
#include "game/store/SiteLiveFeed.h"
#include "game/store/TebexStore.h"

namespace {

void AddToShip(Object& ship) {
  ship.Add<PlayerPremiumOnline>();
  ship.Add<PlayerRedeemOnline>();
}

void AddToSea(Scene& sea) {
  sea.Add("GrantQueue").Add<GrantQueueWatcher>();
  sea.Add("TebexStore").Add<TebexStore>();
  sea.Add("RedeemCodes").Add<RedeemCodes>();
  Object& website = sea.Add("Website");
  website.Add<SiteLiveFeed>();
  website.Add<SiteAdminLink>();
  website.Add<LeaderboardWebSync>();
}

}  // namespace

extern const Feature StoreFeature = {.addToShip = AddToShip, .addToSea = AddToSea};
