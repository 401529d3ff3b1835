// What counts for the goals of quests, and how every window words them.
#pragma once

#include <string>
#include <string_view>

#include "common/content/QuestDefinition.h"

struct QuestGoalDisplay {
  // "Sink Crimson Corsairs", in the player's language.
  static std::string Action(const QuestGoal& goal);
  // The same for a progress key; contracts use it too.
  static std::string EventAction(std::string_view key);

  // A kill goal without a target takes every kill of its kind; names compare without regard to case.
  static bool MatchesKill(const QuestGoal& goal, std::string_view targetName, QuestGoalType killedType);
  // The progress keys that reach quests: fixed ones, and "sink:", "kill:" and "bonusmap:" with a name.
  static bool IsSupportedEvent(std::string_view key);
};
