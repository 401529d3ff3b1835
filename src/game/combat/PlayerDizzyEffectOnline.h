// A dizzy crew hears no orders and fires no gun; the ship sails about.
#pragma once

#include "common/maps/HindersSailing.h"
#include "net/NetworkComponent.h"

class PlayerDizzyEffectOnline : public NetworkComponent, public HindersSailing {
 public:
  Synced<bool> isDizzy{this};

  float randomMoveInterval = 1.2f;  // seconds

  // Begins anew when the crew is dizzy already.
  void ServerApplyDizzy(float duration);

  bool IsDeafToOrders() const override { return isDizzy; }

 private:
  void SailAnywhere();
  void Recover();

  uint64_t moves_ = 0, end_ = 0;
};
