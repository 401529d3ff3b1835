// A captain's trophies. Nobody wins any yet.
#pragma once

#include "net/NetworkComponent.h"

class PlayerTrophyOnline : public NetworkComponent {
 public:
  bool trophyDataLoaded = false;
  int32_t UnlockedTrophyCount() const { return 0; }
};
