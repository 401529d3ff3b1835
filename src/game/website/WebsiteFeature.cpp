#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/website/GrantQueueWatcher.h"
#include "game/website/LeaderboardWebSync.h"
#include "game/website/SiteAdminLink.h"
#include "game/website/SiteLiveFeed.h"
#include "game/website/WebsiteSettings.h"

namespace {

void AddToSea(Scene& sea) {
  sea.Add("GrantQueue").Add<GrantQueueWatcher>();
  Object& website = sea.Add("Website");
  website.Add<WebsiteSettings>();
  website.Add<SiteLiveFeed>();
  website.Add<SiteAdminLink>();
  website.Add<LeaderboardWebSync>();
}

}  // namespace

extern const Feature WebsiteFeature = {.addToSea = AddToSea};
