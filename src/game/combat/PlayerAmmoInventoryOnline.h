// A captain's ammunition, and the kind that the ship fires. The session keeps both.
#pragma once

#include "net/NetworkComponent.h"

class PlayerAmmoInventoryOnline : public NetworkComponent {
 public:
  Synced<std::string> selectedAmmoId{this};
  SyncedMap<std::string, int32_t> ammoAmounts{this};

  bool IsForOwnerOnly() const override { return true; }
  // Every ship starts with what the designers give it.
  void OnServerStart() override;
};
