// A frozen ship stands still and hears no orders.
#pragma once

#include "net/NetworkComponent.h"

class PlayerFreezeEffectOnline : public NetworkComponent {
 public:
  Synced<bool> isFrozen{this};
};
