// A frozen ship stands still and hears no orders.
#pragma once

#include "common/maps/HindersSailing.h"
#include "net/NetworkComponent.h"

class PlayerFreezeEffectOnline : public NetworkComponent, public HindersSailing {
 public:
  Synced<bool> isFrozen{this};

  bool IsDeafToOrders() const override { return isFrozen; }
  bool HoldsShip() const override { return isFrozen; }
};
