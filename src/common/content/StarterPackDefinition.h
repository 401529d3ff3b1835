// A bundle of currencies and goods that is bought or granted whole.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

// Goods only: gold, pearls, mojo and premium days have fields of their own in the pack.
// BattleRankDefinition pays with the same entries, so a change here reaches the ranks as well.
enum class StarterPackRewardKind : int32_t { Item, Cannon, Harpoon, Ammo };
ENUM_NAMES(StarterPackRewardKind, Item, Cannon, Harpoon, Ammo)

struct StarterPackExtraReward {
  StarterPackRewardKind kind = StarterPackRewardKind::Item;
  std::string itemId;
  int32_t amount = 1;
};
JSON_RECORD(StarterPackExtraReward, kind, itemId, amount)

struct StarterPackDefinition {
  std::string packId;
  std::string displayName;
  std::string displayNameEnglish;
  std::string icon;
  std::string description;
  std::string descriptionEnglish;
  // Starts as true, so a pack that may be had again has to say so.
  bool oneTimeOnly = true;
  int64_t goldReward = 0;
  int64_t pearlReward = 0;
  int32_t mojoReward = 0;
  int32_t premiumDays = 0;
  std::vector<StarterPackExtraReward> extraRewards;
  // 0 names no skin, as CheckShips wants ids from 1 up.
  int32_t specialSkinId = 0;
};
JSON_RECORD(StarterPackDefinition, packId, displayName, displayNameEnglish, icon, description,
            descriptionEnglish, oneTimeOnly, goldReward, pearlReward, mojoReward, premiumDays, extraRewards,
            specialSkinId)
