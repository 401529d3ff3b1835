// What the leaderboards count of a captain.
#pragma once

#include "base/Caller.h"
#include "net/NetworkComponent.h"

class PlayerRankingStatsOnline : public NetworkComponent {
 public:
  Synced<int64_t> npcDamageTotal{this};
  bool rankingLoaded = false;

  // Returns how many it became. There are none yet.
  int64_t ServerAddBattlePoint(int64_t, Caller = Caller::Here()) { return 0; }
};
