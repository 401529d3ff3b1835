// What the server keeps of islands and their towers, and what clients are told of them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct IslandOwner {
  int32_t guildId = 0;  // 0 for an island that nobody owns
  std::string guildTag;
  int32_t towerTier = 0;         // of the towers that a capture leaves
  int64_t captureTimestamp = 0;  // Unix seconds
  bool operator==(const IslandOwner&) const = default;
};

// One of an island's twelve places for a tower.
struct IslandSlotData {
  int32_t slotIndex = 0;   // from 1
  int32_t towerTier = -1;  // −1 for an empty place
  int32_t currentHp = 0;   // 0 also for a tower that was destroyed
  bool isBuilding = false;
  int64_t buildFinishTime = 0;  // Unix seconds
  bool isRepairing = false;

  bool HasTower() const { return towerTier >= 0; }
  bool Stands() const { return HasTower() && !isBuilding; }
  bool operator==(const IslandSlotData&) const = default;
};

// One of an island's twelve places for a tower, with what its owners could build there.
struct GuildTowerSlotSnapshot {
  int32_t islandId = 0, slotIndex = 0;
  bool hasTower = false;
  int32_t towerTier = 0;  // -1 without a tower
  int32_t currentHp = 0, maxHp = 0;
  std::string towerName;
  int32_t damage = 0;
  float reloadTime = 0;
  bool isBuilding = false;
  double buildFinishTime = 0;  // network time
  std::vector<int32_t> availableTiers;
  std::vector<std::string> availableNames;
  int32_t selectedTier = 0;
  std::string selectedName;
  int32_t selectedMaxHp = 0, selectedDamage = 0;
  float selectedReloadTime = 0;
  int64_t selectedGoldCost = 0, selectedPearlCost = 0;
  int32_t selectedBuildMinutes = 0;
  int64_t repairGoldCost = 0;
  bool allIslandSlotsBuilt = false;
  bool isRepairing = false;
  int32_t repairHpPerTick = 0, repairTickSeconds = 0, repairSecondsToNext = 0;
  bool underAttack = false;
};

// What guilds have done to an island's towers since it last changed hands, the most first.
struct IslandDamage {
  std::string guildTag;
  int64_t damage = 0;
  bool operator==(const IslandDamage&) const = default;
};
struct IslandDamageTable {
  int32_t islandId = 0;
  std::vector<IslandDamage> guilds;
};

struct OwnedIslandInfo {
  int32_t islandId = 0, mapNumber = 0, mapLayer = 0;
  int32_t ownerGuildId = 0;
  std::string ownerGuildTag;
  int32_t towerTier = 0;
  int32_t aliveTowerCount = 0, maxTowerCount = 0;
  std::vector<int32_t> activeSlotIndices, slotTiers, slotHpPercents;
  int64_t captureTimestamp = 0;  // Unix seconds
  bool operator==(const OwnedIslandInfo&) const = default;
};
