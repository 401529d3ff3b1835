// A captain's level, which opens maps.
#pragma once

#include "net/NetworkComponent.h"

class PlayerLevelOnline : public NetworkComponent {
 public:
  Synced<int32_t> currentLevel{this, 1};
  bool levelDataLoaded = false;
};
