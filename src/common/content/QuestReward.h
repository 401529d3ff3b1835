// The one reward entry of the game: quests, login days, daily missions and ranks pay lists of it.
#pragma once

#include <cstdint>
#include <string>

#include "base/Json.h"

enum class QuestRewardType : int32_t { Gold, Pearl, QuestXp, Item, Ammo, Cannon, Harpoon };
ENUM_NAMES(QuestRewardType, Gold, Pearl, QuestXp, Item, Ammo, Cannon, Harpoon)

struct QuestReward {
  QuestRewardType rewardType = QuestRewardType::Gold;
  int64_t amount = 0;
  std::string icon;      // instead of the reward's own
  std::string rewardId;  // of goods
};
JSON_RECORD(QuestReward, rewardType, amount, icon, rewardId)
