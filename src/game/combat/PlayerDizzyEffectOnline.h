// A dizzy crew hears no orders; the ship sails on.
#pragma once

#include "common/maps/HindersSailing.h"
#include "net/NetworkComponent.h"

class PlayerDizzyEffectOnline : public NetworkComponent, public HindersSailing {
 public:
  Synced<bool> isDizzy{this};

  bool IsDeafToOrders() const override { return isDizzy; }
};
