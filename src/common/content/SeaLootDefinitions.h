// What drifts on the sea: chests that a key opens, and glitter that a ship picks up in passing.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

// ENUM_NAMES repeats the enumerators in the same order, so a new one belongs in both lists.
enum class ChestRewardType : int32_t { Gold, Pearl, Item, Ammo, ShipSkin };
ENUM_NAMES(ChestRewardType, Gold, Pearl, Item, Ammo, ShipSkin)

struct ChestRewardEntry {
  // May be a fraction, while GlitterLootEntry takes whole numbers.
  float weight = 1;
  ChestRewardType rewardType = ChestRewardType::Gold;
  std::string itemId;
  // CheckShips wants skin ids from 1 up, so 0 names no skin.
  int32_t skinId = 0;
  int32_t minAmount = 1;
  int32_t maxAmount = 1;
};
JSON_RECORD(ChestRewardEntry, weight, rewardType, itemId, skinId, minAmount, maxAmount)

struct ChestDefinition {
  std::string chestId = "chest_01";
  std::string displayName = "Sandık";
  std::string displayNameEnglish = "Chest";
  std::vector<std::string> idleFrames;
  // Frames per second: 4 frames at 8 last half a second.
  float idleFps = 8;
  std::vector<std::string> openFrames;
  float openFps = 12;
  std::string requiredKeyItemId = "chest_key";
  std::vector<ChestRewardEntry> rewards;
  float pickupRadius = 1.2f;
};
JSON_RECORD(ChestDefinition, chestId, displayName, displayNameEnglish, idleFrames, idleFps, openFrames,
            openFps, requiredKeyItemId, rewards, pickupRadius)

enum class GlitterRewardType : int32_t { Gold, Pearl, Xp, Hp, Mojo, Item, Ammo, Harpoon };
ENUM_NAMES(GlitterRewardType, Gold, Pearl, Xp, Hp, Mojo, Item, Ammo, Harpoon)

struct GlitterLootEntry {
  GlitterRewardType rewardType = GlitterRewardType::Gold;
  // Starts at 10 to 20, where a chest's entry starts at 1 to 1; a single item therefore needs both
  // bounds set.
  int32_t minAmount = 10;
  int32_t maxAmount = 20;
  int32_t weight = 100;
  std::string itemId;
};
JSON_RECORD(GlitterLootEntry, rewardType, minAmount, maxAmount, weight, itemId)

struct GlitterDefinition {
  std::string glitterId;
  std::string displayName;
  std::string displayNameEnglish;
  std::vector<std::string> animationFrames;
  float animFps = 8;
  std::vector<GlitterLootEntry> lootTable;
};
JSON_RECORD(GlitterDefinition, glitterId, displayName, displayNameEnglish, animationFrames, animFps,
            lootTable)

struct ChestMapEntry {
  int32_t mapNumber = 1;
  int32_t mapLayer = 1;
  int32_t maxChestCount = 3;
  // Plain text, so nothing in this record assures that such a chest exists.
  std::string chestDefinition;
};
JSON_RECORD(ChestMapEntry, mapNumber, mapLayer, maxChestCount, chestDefinition)

struct GlitterMapEntry {
  int32_t mapNumber = 1;
  int32_t mapLayer = 1;
  int32_t totalCount = 15;
  std::string normalDefinition;
  std::string rareDefinition;
  // Out of 100: with the defaults, 20 percent of a totalCount of 15 is 3.
  int32_t rareChancePercent = 20;
};
JSON_RECORD(GlitterMapEntry, mapNumber, mapLayer, totalCount, normalDefinition, rareDefinition,
            rareChancePercent)

struct LootPlaces {
  // Each entry carries its own map number and layer, so a map may stand in one list, in both or in
  // neither.
  std::vector<ChestMapEntry> chests;
  std::vector<GlitterMapEntry> glitter;
};
JSON_RECORD(LootPlaces, chests, glitter)
