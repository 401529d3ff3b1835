// A ship's strength in combat.
#pragma once

#include "net/NetworkComponent.h"

class PlayerStatsOnline : public NetworkComponent {
 public:
  Synced<int32_t> eliteLevel{this};
  bool eliteLoaded = false, xpLoaded = false;

  bool IsStatsLoaded() const { return eliteLoaded && xpLoaded; }
};
