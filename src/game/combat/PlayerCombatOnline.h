// How a captain's ship attacks. It cannot yet, so no ship carries this.
#pragma once

#include "net/NetworkComponent.h"

class PlayerCombatOnline : public NetworkComponent {
 public:
  Synced<bool> autoAttacking{this};

  void ServerForceStopAttack() { autoAttacking = false; }
};
