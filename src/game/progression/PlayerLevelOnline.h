// A captain's level, which opens maps.
#pragma once

#include "net/NetworkComponent.h"

class PlayerLevelOnline : public NetworkComponent {
 public:
  Synced<int32_t> currentLevel{this, &PlayerLevelOnline::OnLevelChanged, 1};
  bool levelDataLoaded = false;

  bool CanAccessMap(int32_t mapNumber) const { return currentLevel >= GetRequiredLevel(mapNumber); }
  static int32_t GetRequiredLevel(int32_t mapNumber);

 private:
  void OnLevelChanged(int32_t before, int32_t now);
};
