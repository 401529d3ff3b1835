// What a captain's ship looks like, and the special looks that the captain owns. There is no choice of them
// yet.
#pragma once

#include "common/content/ShipSkinDefinition.h"
#include "common/saving/PlayerModule.h"

class PlayerShipSkinOnline : public PlayerModule {
 public:
  Synced<int32_t> selectedSkinId{this, 1};
  SyncedList<int32_t> unlockedSpecialSkins{this};

  static const ShipSkinDefinition* GetSkin(int32_t skinId);
  void ServerUnlockSpecialSkin(int32_t skinId);

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
};
