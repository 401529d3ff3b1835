// A slowed ship sails at a part of its speed for a while. A new slow replaces the one before, even a weaker
// one.
#pragma once

#include "net/NetworkComponent.h"

class PlayerSlowEffectOnline : public NetworkComponent {
 public:
  Synced<bool> isSlowed{this};
  Synced<double> slowEndTime{this};  // network time; 0 without a slow

  void ServerApplySlow(float slowMultiplier, float duration);
  void ServerClearSlow();

 private:
  uint64_t end_ = 0;
};
