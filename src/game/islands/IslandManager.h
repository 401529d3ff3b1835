// The islands that guilds capture, their towers, and who owns them. One stands on the sea of the server and
// of each client.
#pragma once

#include "game/islands/IslandRecords.h"
#include "net/NetworkComponent.h"

struct IslandTowerDefinition;

class IslandManager : public NetworkComponent {
 public:
  // Null where there is no sea.
  static IslandManager* Instance();

  int64_t repairStartGoldCost = 1000;
  int32_t repairHpPerTick = 100000;
  float repairTickSeconds = 60;

  // What a guild's captains save in the markets: 0.05 is 5 %.
  static float GetGuildMarketDiscount(int32_t guildId);
  // Null for a tier that does not exist. On clients too.
  static const IslandTowerDefinition* GetTowerDataDefinition(int32_t towerTier);

  // ---- Server
  int32_t GetOwnerGuildId(int32_t islandId) const;
  bool IsIslandOwnedByGuild(int32_t islandId, int32_t guildId) const;
  std::vector<OwnedIslandInfo> GetOwnedIslands(int32_t guildId) const;
  void GetWorldMapOwnerArrays(std::vector<int32_t>& islandIds, std::vector<std::string>& ownerTags) const;
  GuildTowerSlotSnapshot GetTowerSlotSnapshot(int32_t islandId, int32_t slotIndex) const;

  // For the guild's officers, who have paid by now. False with the reason, as the captain reads it.
  bool ServerBuildOrChangeTower(int32_t guildId, int32_t islandId, int32_t slotIndex, int32_t targetTier,
                                std::string& error);
  bool ServerCanStartRepair(int32_t guildId, int32_t islandId, int32_t slotIndex, std::string& error) const;
  bool ServerRepairTower(int32_t guildId, int32_t islandId, int32_t slotIndex, int64_t& repairCost,
                         std::string& error);

  void ServerRefreshOwnerTagForGuild(int32_t guildId, const std::string& newTag);
  // When a guild is gone, its islands have no owner.
  void ServerReleaseIslandsOf(int32_t guildId);
  // Before a restart: what else would wait for its turn.
  void ServerForceSaveNow();
};
