// A captain's harpoons, against sea monsters. The session keeps them.
#pragma once

#include "net/NetworkComponent.h"

class PlayerHarpoonOnline : public NetworkComponent {
 public:
  SyncedMap<std::string, int32_t> inventory{this};  // counts by id
  Synced<std::string> selectedHarpoonId{this};

  bool IsForOwnerOnly() const override { return true; }
};
