// One kind of sea monster. They swim, take harpoons and pay by damage; they do not shoot.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

enum class MonsterExtraRewardKind : int32_t { Item, Cannon, Harpoon, Ammo };
ENUM_NAMES(MonsterExtraRewardKind, Item, Cannon, Harpoon, Ammo)

struct MonsterItemReward {
  MonsterExtraRewardKind kind = MonsterExtraRewardKind::Item;
  std::string itemId;
  int32_t minAmount = 1;
  int32_t maxAmount = 1;
  float chance = 1;
};
JSON_RECORD(MonsterItemReward, kind, itemId, minAmount, maxAmount, chance)

struct MonsterTemplate {
  std::string monsterName = "Monster";
  int32_t maxHp = 5000;
  int64_t rewardGold = 10000;
  int64_t rewardPearl = 50;
  int32_t rewardXp = 500;
  bool useDamageShareReward = true;
  // When no row's chance comes up, one is drawn by weight all the same: the first row is a cheap one that
  // always does.
  std::vector<MonsterItemReward> itemRewards;
  std::string picture;
};
JSON_RECORD(MonsterTemplate, monsterName, maxHp, rewardGold, rewardPearl, rewardXp, useDamageShareReward,
            itemRewards, picture)

struct MonsterMapEntry {
  int32_t mapNumber = 1;
  int32_t mapLayer = 1;
  std::string monsterPrefab;
  int32_t count = 3;
};
JSON_RECORD(MonsterMapEntry, mapNumber, mapLayer, monsterPrefab, count)
