// What the play screen asks of the own ship.
#pragma once

#include "net/Network.h"

// Its component of that kind; null without one, or without a ship.
template <class Part>
Part* OfOwnShip() {
  const NetworkIdentity* ship = Network::Current().localPlayer();
  return ship ? ship->object().Get<Part>() : nullptr;
}
