// A captain's ammunition, and the kind that the ship fires.
#pragma once

#include "common/saving/PlayerModule.h"

class PlayerAmmoInventoryOnline : public PlayerModule {
 public:
  Synced<std::string> selectedAmmoId{this};
  SyncedMap<std::string, int32_t> ammoAmounts{this};

  bool IsForOwnerOnly() const override { return true; }
  // Every ship starts with what the designers give it.
  void OnServerStart() override;

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
};
