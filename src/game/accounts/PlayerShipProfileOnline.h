// The public face of a player's ship.
#pragma once

#include "net/NetworkComponent.h"

class PlayerShipProfileOnline : public NetworkComponent {
 public:
  Synced<std::string> playerName{this, "Player"};
  Synced<int32_t> accountId{this};  // below 1 until the player has signed in
};
