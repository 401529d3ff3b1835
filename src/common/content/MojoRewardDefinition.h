// What comes out of the Mojo cauldron. The order of the rows decides the weighted pick.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

enum class MojoRewardType : int32_t { Gold, Pearl, Ammo, Item, Harpoon, MojoDeck };
ENUM_NAMES(MojoRewardType, Gold, Pearl, Ammo, Item, Harpoon, MojoDeck)

struct MojoRewardEntry {
  MojoRewardType rewardType = MojoRewardType::Gold;
  int64_t minAmount = 100;  // of gold or pearls
  int64_t maxAmount = 1000;
  std::string ammoAsset;
  std::string itemAsset;
  std::string harpoonAsset;
  int32_t minCount = 1;  // of goods
  int32_t maxCount = 5;
  int32_t weight = 100;
  std::string iconOverride;
  std::string displayNameOverride;

  // Empty for money and decks.
  const std::string& GoodsId() const {
    return !ammoAsset.empty() ? ammoAsset : !itemAsset.empty() ? itemAsset : harpoonAsset;
  }
};
JSON_RECORD(MojoRewardEntry, rewardType, minAmount, maxAmount, ammoAsset, itemAsset, harpoonAsset, minCount,
            maxCount, weight, iconOverride, displayNameOverride)

struct MojoRewardDefinition {
  std::string cauldronName = "Aruba Kazanı";
  int32_t rewardsPerUse = 7;
  std::vector<MojoRewardEntry> rewards;
};
JSON_RECORD(MojoRewardDefinition, cauldronName, rewardsPerUse, rewards)
