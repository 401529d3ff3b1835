// A captain's sails. Nobody has any yet.
#pragma once

#include "net/NetworkComponent.h"

class PlayerShipInventoryOnline : public NetworkComponent {
 public:
  SyncedMap<std::string, int32_t> equippedSails{this};  // counts by id
};
