// What counts for the goals of quests.
#pragma once

#include <string_view>

#include "game/progression/QuestDefinition.h"

struct QuestGoalRules {
  // A kill goal without a target takes every kill of its kind; names compare without regard to case.
  static bool MatchesKill(const QuestGoal& goal, std::string_view targetName, QuestGoalType killedType);
  // The progress keys that reach quests: fixed ones, and "sink:", "kill:" and "bonusmap:" with a name.
  static bool IsSupportedEvent(std::string_view key);
};
