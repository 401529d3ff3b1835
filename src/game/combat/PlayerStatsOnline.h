// A player's ship's strength in combat.
#pragma once

#include "common/maps/CaptainsShip.h"
#include "common/maps/HindersSailing.h"

class PlayerStatsOnline : public CaptainsShip, public HindersSailing {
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

  bool IsDeafToOrders() const override { return isDead; }

  void OnServerStart() override;
};
