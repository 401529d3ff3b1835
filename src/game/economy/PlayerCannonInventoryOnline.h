// A captain's cannons. Nobody has any yet.
#pragma once

#include "net/NetworkComponent.h"

class PlayerCannonInventoryOnline : public NetworkComponent {
 public:
  SyncedMap<std::string, int32_t> equippedCannons{this};  // counts by id
  int32_t CurrentMaxEquippedCannons() const { return 0; }
};
