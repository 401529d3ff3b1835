// What a captain carries and uses: powder, plates, stones, talismans. The session keeps it.
#pragma once

#include "net/NetworkComponent.h"

class PlayerItemInventoryOnline : public NetworkComponent {
 public:
  SyncedMap<std::string, int32_t> itemAmounts{this};  // by id

  bool IsForOwnerOnly() const override { return true; }
};
