// What the leaderboards count of a captain.
#pragma once

#include "net/NetworkComponent.h"

class PlayerRankingStatsOnline : public NetworkComponent {
 public:
  Synced<int64_t> npcDamageTotal{this};
  bool rankingLoaded = false;
};
