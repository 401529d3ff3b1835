// Who signed in on a ship.
#pragma once

#include "net/NetworkComponent.h"

class PlayerIdentityOnline : public NetworkComponent {
 public:
  Synced<std::string> playerName{this};
  Synced<int32_t> playerId{this};  // the account; 0 until the sign-in is finished
};
