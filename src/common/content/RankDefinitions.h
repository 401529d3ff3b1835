// Battle ranks are earned with battle points; the other ranks go to the first places of each day.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "common/content/StarterPackDefinition.h"

struct BattleRankDefinition {
  int32_t rankId = 0;
  std::string rankName;  // in Turkish
  int64_t requiredBattlePoint = 0;
  std::string icon;
  int64_t rewardGold = 0;
  int64_t rewardPearl = 0;
  int32_t rewardMojo = 0;
  int32_t rewardSpecialSkinId = 0;
  std::vector<StarterPackExtraReward> extraRewards;

  std::string Name() const;  // in the player's language
};
JSON_RECORD(BattleRankDefinition, rankId, rankName, requiredBattlePoint, icon, rewardGold, rewardPearl,
            rewardMojo, rewardSpecialSkinId, extraRewards)

struct RankDefinition {
  int32_t rankId = 0;
  std::string rankName;  // in Turkish
  std::string icon;

  std::string Name() const;  // in the player's language
};
JSON_RECORD(RankDefinition, rankId, rankName, icon)
