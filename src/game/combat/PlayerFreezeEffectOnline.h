// A frozen ship stands still and hears no orders; its guns still fire.
#pragma once

#include "common/maps/HindersSailing.h"
#include "net/NetworkComponent.h"

class PlayerFreezeEffectOnline : public NetworkComponent, public HindersSailing {
 public:
  Synced<bool> isFrozen{this};

  // Begins anew when the ship is frozen already.
  void ServerApplyFreeze(float duration);

  bool IsDeafToOrders() const override { return isFrozen; }
  bool HoldsShip() const override { return isFrozen; }

 private:
  uint64_t end_ = 0;
};
