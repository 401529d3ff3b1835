// What players read about quests, in their language.
#pragma once

#include <string>

#include "common/content/QuestDefinition.h"

struct QuestText {
  static std::string Name(const QuestDefinition& quest);
  // With a line for each target that says where it lives and what works against it.
  static std::string Description(const QuestDefinition& quest);
  // "Sink Crimson Corsairs: 2 / 3"
  static std::string Goal(const QuestGoal& goal, int32_t count);
  // Of an event's quest, which goes with the game's day; empty for all others.
  static std::string TimeLeft(const QuestDefinition& quest);
};
