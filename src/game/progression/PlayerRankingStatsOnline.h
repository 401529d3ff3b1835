// What the leaderboards count of a captain: battle points, which sinking other captains brings, and the
// damage done to ships of either kind.
#pragma once

#include "base/Caller.h"
#include "common/saving/PlayerModule.h"

class Combatant;

class PlayerRankingStatsOnline : public PlayerModule {
 public:
  Synced<int64_t> battlePoint{this};
  Synced<int64_t> npcDamageTotal{this};
  Synced<int64_t> playerDamageTotal{this};

  // ---- Server
  // Returns how many it became with the captain's bonuses.
  int64_t ServerAddBattlePoint(int64_t amount, Caller caller = Caller::Here());
  // By staff, also downwards, but never below 0. Returns the change.
  int64_t ServerAdminAdjustBattlePoint(int64_t delta, Caller caller = Caller::Here());

  void OnServerStart() override;

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  int64_t WithBonuses(int64_t amount) const;
  void ServerChange(int64_t change, Caller caller);
  void PushSnapshot(int32_t accountId) const;
  void CountDamage(const Combatant& target, int32_t damage);
};
