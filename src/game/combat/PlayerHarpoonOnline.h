// A captain's harpoons, against sea monsters.
#pragma once

#include "common/saving/PlayerModule.h"

class PlayerHarpoonOnline : public PlayerModule {
 public:
  SyncedMap<std::string, int32_t> inventory{this};  // counts by id
  Synced<std::string> selectedHarpoonId{this};

  bool IsForOwnerOnly() const override { return true; }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
};
