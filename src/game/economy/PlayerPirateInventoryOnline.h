// A captain's pirates. Nobody has any yet.
#pragma once

#include "net/NetworkComponent.h"

class PlayerPirateInventoryOnline : public NetworkComponent {
 public:
  SyncedMap<std::string, int32_t> equippedPirates{this};  // counts by id
};
