// A ship's strength in combat. Every player's ship has it and nothing else does: that is how the rest of the
// game tells players' ships from all others.
#pragma once

#include "net/NetworkComponent.h"

class PlayerStatsOnline : public NetworkComponent {
 public:
  Synced<int32_t> maxHp{this};
  Synced<int32_t> currentHp{this};
  Synced<bool> isDead{this};
  Synced<int32_t> eliteLevel{this};
  Synced<double> lastDamageTime{this, -1000};  // network time
  bool eliteLoaded = false, xpLoaded = false;

  bool IsStatsLoaded() const { return eliteLoaded && xpLoaded; }
  // It took damage in the last ten seconds.
  bool IsUnderAttack() const;
  void CmdRequestRespawn() {}  // nothing sinks ships yet

  void OnServerStart() override;
};
