// The islands that guilds capture, and the towers that defend them. One stands on the sea of the server and
// of each client, which learns from it who owns what.
//
// An island has twelve places for towers. When the last tower falls, the island belongs to the guild that has
// done the most damage there since it last changed hands.
//
// IslandManager.cpp keeps the islands and answers questions, .Capture.cpp says whose they are, .Slots.cpp
// builds and repairs towers, .Towers.cpp puts them into the world.
#pragma once

#include <map>

#include "common/saving/WorldRecord.h"
#include "game/islands/IslandFiles.h"
#include "net/NetworkComponent.h"

class IslandTowerIdentity;
struct IslandPlacement;
struct IslandTowerDefinition;

class IslandManager : public NetworkComponent {
 public:
  static constexpr std::string_view Template = "IslandManager";
  static constexpr int32_t SlotCount = 12;
  // Null where there is no sea.
  static IslandManager* Instance();

  // ---- The designers' settings
  std::vector<int32_t> activeTowerSlots = {1, 3, 5, 7, 9, 11};  // have a tower after a capture
  int32_t defaultTowerTier = 0;
  float respawnDelay = 4.5f;  // seconds from a capture to the new owner's towers
  int64_t repairStartGoldCost = 1000;
  int32_t repairHpPerTick = 100000;
  float repairTickSeconds = 60;
  float underAttackSeconds = 60;  // after the last hit

  // ---- Questions, on either side
  // By island; none for one that was never captured.
  SyncedMap<int32_t, IslandOwner> islandOwners{this,
                                               [](ListChange, const int32_t&) { OwnersChanged().Raise(); }};
  // Client: an island has another owner, or its owner another tag. Also when the first owners are known.
  static Event<>& OwnersChanged();

  int32_t GetOwnerGuildId(int32_t islandId) const;  // 0 without one
  bool IsIslandOwnedByGuild(int32_t islandId, int32_t guildId) const;
  // What a guild's captains save in the markets: 0.05 is 5 %.
  static float GetGuildMarketDiscount(int32_t guildId);
  // Null for a tier that does not exist.
  static const IslandTowerDefinition* GetTowerDataDefinition(int32_t towerTier);

  // ---- Server: what members of a guild are told
  // In the order of their maps.
  std::vector<OwnedIslandInfo> GetOwnedIslands(int32_t guildId) const;
  GuildTowerSlotSnapshot GetTowerSlotSnapshot(int32_t islandId, int32_t slotIndex) const;

  // ---- Server: what anybody may ask
  IslandDamageTable GetDamageTable(int32_t islandId) const;

  // ---- Server: what their officers order. The price is theirs to take, in the same SaveTogether. False with
  // the reason, as the captain reads it
  bool ServerCanBuildTower(int32_t guildId, int32_t islandId, int32_t slotIndex, int32_t targetTier,
                           std::string& error) const;
  bool ServerBuildOrChangeTower(int32_t guildId, int32_t islandId, int32_t slotIndex, int32_t targetTier,
                                std::string& error);
  bool ServerCanStartRepair(int32_t guildId, int32_t islandId, int32_t slotIndex, std::string& error) const;
  bool ServerRepairTower(int32_t guildId, int32_t islandId, int32_t slotIndex, int64_t& repairCost,
                         std::string& error);

  // ---- Server: what happens to guilds
  void ServerRefreshOwnerTagForGuild(int32_t guildId, const std::string& newTag);
  // When a guild is gone, its islands have no owner. Whoever attacks them goes on where he was.
  void ServerReleaseIslandsOf(int32_t guildId);

  // ---- Server: what happens to islands
  // At once, with the towers of a fresh island. Guild 0 is nobody.
  void ServerGiveIsland(int32_t islandId, int32_t guildId);
  // From the towers. The guild is 0 for a captain without one.
  void ServerOnTowerHit(const IslandTowerIdentity& tower, int32_t guildId, int32_t damage);
  void ServerOnTowerDestroyed(const IslandTowerIdentity& tower);
  void ServerUpdateSlotHp(int32_t islandId, int32_t slotIndex, int32_t hp);
  // Those that stand.
  std::vector<IslandTowerIdentity*> SpawnedTowers(int32_t islandId) const;
  // Before a restart: what else would wait for its turn.
  void ServerForceSaveNow();
  // After a restart: repairs and what is being built go on as they are saved.
  void ServerResumeRepairs();

  void OnServerStart() override { Open(); }
  void OnClientStart() override { OwnersChanged().Raise(); }

 private:
  struct Island {
    std::map<int32_t, Ref<IslandTowerIdentity>> towers;  // by slot
    OrderedMap<int32_t, int64_t> damage;                 // by guild, in the order of their first hits
    // In the server's time.
    double lastAttack = 0, nextWarning = 0;  // 0 while nobody attacks
    Routine capture, rebuild;
    bool isOutdated = false;  // its towers are not those of its slots
  };
  using SlotKey = std::pair<int32_t, int32_t>;  // island and slot

  Routine Open();

  // ---- Capture
  static std::string ServerGetGuildTag(int32_t guildId);
  // Of the towers that stand as well.
  void SetOwner(int32_t islandId, IslandOwner owner);
  Routine Capture(int32_t islandId);
  static int32_t VictorOf(const Island& island);
  void ReportAttack(int32_t islandId, int32_t guildId);
  void WarnOwners();
  // To its captains at sea; the text has places for the island's map.
  void TellOwners(int32_t islandId, std::string_view text) const;

  // ---- Slots
  std::vector<IslandSlotData> FreshSlots(int32_t towerTier) const;
  // With the places that it lacks; all of them are new when it has none.
  void FillUp(std::vector<IslandSlotData>& slots, int32_t towerTier) const;
  // Null where there is none.
  const IslandSlotData* SlotOf(int32_t islandId, int32_t slotIndex) const;
  // In memory: the caller says when it is saved.
  template <class Edit>
  void EditSlot(SlotKey slot, Edit edit);
  bool AreAllIslandSlotsBuilt(int32_t islandId) const;
  bool IsTowerUnderAttack(SlotKey slot) const;
  IslandTowerIdentity* FindSpawnedTower(SlotKey slot) const;
  void FinishBuilding();
  void TickRepairs();
  void Repair(SlotKey key, double now);
  void StopRepair(SlotKey slot);
  void SaveHpSoon();

  // ---- Towers
  void RebuildTowers(int32_t islandId);
  Routine SpawnTowers(int32_t islandId);
  void SpawnTower(const IslandPlacement& island, const IslandSlotData& slot, int32_t number);

  WorldRecord<IslandOwners> owners_{IslandFiles::OwnerFile,
                                    {IslandFiles::ReadOwners, IslandFiles::WriteOwners}};
  WorldRecord<IslandSlots> slots_{IslandFiles::SlotFile, {IslandFiles::ReadSlots, IslandFiles::WriteSlots}};
  std::map<int32_t, Island> islands_;
  std::map<SlotKey, double> lastHits_, nextRepairs_, readyAt_;  // in the server's time
  bool isHpUnsaved_ = false;
};
