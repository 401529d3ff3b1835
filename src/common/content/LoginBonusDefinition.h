// What each login of a month brings, and the chests that come every so many logins.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "common/content/QuestReward.h"

struct RewardBundle {
  std::vector<QuestReward> rewards;
};
JSON_RECORD(RewardBundle, rewards)

struct LoginBonusDefinition {
  bool enabled = true;
  std::vector<RewardBundle> days = std::vector<RewardBundle>(31);
  int32_t loginsPerStage = 10;
  std::vector<RewardBundle> stageRewards;
  std::string panelBackground;
  std::string stageChestImage;
  std::string buttonIcon;
  std::string claimButtonSprite;
  bool autoOpenOnNewDay = true;

  // Null beyond the list.
  const RewardBundle* Day(int32_t index) const {
    return index >= 0 && index < std::ssize(days) ? &days[index] : nullptr;
  }
  // Chests come round again. Null without any.
  const RewardBundle* Stage(int32_t stageIndex) const {
    const auto count = static_cast<int32_t>(stageRewards.size());
    return count == 0 ? nullptr : &stageRewards[(stageIndex % count + count) % count];
  }
};
JSON_RECORD(LoginBonusDefinition, enabled, days, loginsPerStage, stageRewards, panelBackground,
            stageChestImage, buttonIcon, claimButtonSprite, autoOpenOnNewDay)
