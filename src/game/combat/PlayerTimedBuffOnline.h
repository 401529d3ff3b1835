// The crews and blessings that support a captain for some days: a crystal blessing, a repairman, a fuse boy,
// a gun loader, a Mojo deck, and a gunner who stays for good. Each is an end in Unix seconds; what has ended
// does nothing.
#pragma once

#include <algorithm>

#include "common/saving/PlayerModule.h"
#include "engine/Clock.h"

struct Goods;
struct Shelf;

class PlayerTimedBuffOnline : public PlayerModule {
 public:
  Synced<int64_t> crystalBlessingEndUnix{this};
  Synced<int64_t> repairmanJohnEndUnix{this};
  Synced<int64_t> mojoDeckEndUnix{this};
  Synced<int64_t> fuseBoyEndUnix{this};
  Synced<int64_t> gunLoaderEndUnix{this};
  Synced<bool> hasGunnerSupport{this};

  float crystalSpeedMultiplier = 1.1f;
  int32_t crystalBonusCannonSlots = 10, mojoDeckBonusCannonSlots = 10;

  // ---- Questions, on either side
  bool IsCrystalBlessingActive() const { return GetCrystalBlessingRemainingSeconds() > 0; }
  bool IsMojoDeckActive() const { return GetMojoDeckRemainingSeconds() > 0; }
  bool HasRepairmanJohn() const { return GetRepairmanJohnRemainingSeconds() > 0; }
  int32_t BonusCannonSlots() const {
    return (IsCrystalBlessingActive() ? crystalBonusCannonSlots : 0) +
           (IsMojoDeckActive() ? mojoDeckBonusCannonSlots : 0);
  }
  // On the reload of cannons. The gun loader and the fuse boy never work at once.
  float GetReloadMultiplier() const;
  // Below 0 after the end, but for the repairman.
  int64_t GetCrystalBlessingRemainingSeconds() const { return crystalBlessingEndUnix - Clock::UnixNow(); }
  int64_t GetMojoDeckRemainingSeconds() const { return mojoDeckEndUnix - Clock::UnixNow(); }
  int64_t GetFuseBoyRemainingSeconds() const { return fuseBoyEndUnix - Clock::UnixNow(); }
  int64_t GetGunLoaderRemainingSeconds() const { return gunLoaderEndUnix - Clock::UnixNow(); }
  int64_t GetRepairmanJohnRemainingSeconds() const {
    return std::max<int64_t>(0, repairmanJohnEndUnix - Clock::UnixNow());
  }

  // ---- Server. Less than a day adds nothing
  void ServerAddCrystalBlessingDays(int32_t days);
  void ServerAddMojoDeckDays(int32_t days);
  // A premium member's stays as long as the membership.
  void ServerAddRepairmanJohnDays(int32_t days);
  void ServerSyncRepairmanJohnToPremium();
  static void SyncRepairmanJohnAshore(int32_t accountId, int64_t premiumEnd);
  // These two work one after the other: the fuse boy waits for the gun loader.
  void ServerAddFuseBoyDays(int32_t days);
  void ServerAddGunLoaderDays(int32_t days);
  void ServerUnlockGunnerSupport();
  Shelf ShelfFor(const Goods& goods);
  void ServerClearCrystalBlessing();
  void ServerClearAllBuffs();
  // What the blessings give to the ship now.
  void ServerRefreshAllBonuses();

  void OnServerStart() override;

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  void ServerChanged();
};
