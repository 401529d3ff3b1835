// The pool of daily missions, and which of them a day brings. Everybody gets the same.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "common/content/QuestReward.h"

struct DailyMissionDefinition {
  struct Mission {
    std::string id;
    std::string requirementKey;
    int32_t count = 1;
    std::string titleKey;  // without one the title is built from the requirement
    std::string titleFallback;
    std::string titleFallbackEnglish;
    std::string icon;
    std::vector<QuestReward> rewards;
    float weight = 1;  // 0 is never drawn
  };

  bool enabled = true;
  int32_t missionsPerDay = 5;
  bool randomize = true;
  bool distinctRequirementKeys = true;
  std::vector<Mission> pool;
  std::vector<QuestReward> allCompleteBonus;
  std::string claimButtonSprite;

  // Null for an unknown id.
  const Mission* Get(std::string_view id) const;
  // The missions of a game day ("2026-12-22"), in the order in which they were drawn. They point into the
  // pool.
  std::vector<const Mission*> PickForDay(std::string_view dayKey) const;
};
JSON_RECORD(DailyMissionDefinition::Mission, id, requirementKey, count, titleKey, titleFallback,
            titleFallbackEnglish, icon, rewards, weight)
JSON_RECORD(DailyMissionDefinition, enabled, missionsPerDay, randomize, distinctRequirementKeys, pool,
            allCompleteBonus, claimButtonSprite)
