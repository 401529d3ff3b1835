// A tower that defends an island. It fires at captains who come near, at the nearest first, and stays with
// him until he is out of reach; but not at those of the guild that owns it, nor of the guilds that this one
// calls friends. Who hits it from afar is answered.
#pragma once

#include "engine/Routine.h"
#include "game/combat/Combatant.h"
#include "game/npc/DamageShareOwners.h"
#include "game/npc/Lookout.h"

class PlayerStatsOnline;
struct IslandOwner;
struct IslandPlacement;
struct IslandSlotData;
struct IslandTowerDefinition;

class IslandTowerIdentity : public Combatant {
 public:
  static constexpr std::string_view Template = "IslandTower";

  Synced<int32_t> towerSlotIndex{this};
  Synced<int32_t> towerTier{this};
  Synced<std::string> towerName{this, &IslandTowerIdentity::OnNameSynced};
  Synced<int32_t> ownerGuildId{this};  // 0 for a tower of nobody's
  Synced<std::string> ownerGuildTag{this, &IslandTowerIdentity::OnNameSynced};
  int32_t islandId = 0;  // server

  Kind kind() const override { return Kind::Tower; }
  // "[AB] Leviathan (1)"
  std::string FighterName() const override;
  bool IsFriendOf(const Object& ship) const override;
  const IslandTowerDefinition& Definition() const;
  bool LooksDamaged() const;

  // ---- Server
  // Whom it lets pass: its owner's captains and friends. It knows none whose guild is not loaded yet.
  bool ServerSpares(const Object& ship) const { return IsFriendOf(ship) || IsOwnerFriend(ship); }
  // Before it is spawned.
  void ServerInitializeTower(const IslandPlacement& island, const IslandOwner& owner,
                             const IslandSlotData& slot, int32_t number);
  // Which tower of its island it is, counted along the shore.
  void ServerSetNumber(int32_t number);
  // A new one would be no different.
  bool IsAsIn(const IslandSlotData& slot) const;
  int32_t ServerTakeDamage(int32_t amount, NetworkIdentity* attacker) override;

  void OnServerStart() override;
  void OnClientStart() override { stateChanged.Raise(); }

 private:
  int32_t HpFrom(const IslandSlotData& slot) const;
  void Tick();
  Lookout Eyes() const;
  bool IsTargetValid(const PlayerStatsOnline* captain) const;
  bool IsOwnerFriend(const Object& ship) const;
  Routine ServerAttackRoutine(Ref<PlayerStatsOnline> captain);
  void ServerDie();
  void OnNameSynced(const std::string&, const std::string&) { stateChanged.Raise(); }

  Ref<PlayerStatsOnline> target_;
  double nextAttackTime_ = 0;  // in the server's time
  DamageShareOwners hitters_;
};
