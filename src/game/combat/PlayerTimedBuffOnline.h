// Crews that support a captain for some time. Nobody hires any yet.
#pragma once

#include "net/NetworkComponent.h"

class PlayerTimedBuffOnline : public NetworkComponent {
 public:
  Synced<bool> hasGunnerSupport{this};
};
