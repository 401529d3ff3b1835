// Shows the captain the way to what the quests under way ask for.
#pragma once

#include <string>
#include <vector>

#include "common/content/QuestDefinition.h"
#include "common/maps/MapGridLayout.h"

class Combatant;

struct QuestGuide {
  using Goals = std::vector<const QuestGoal*>;

  // Whether one of them names that ship or monster.
  static bool Want(const Goals& goals, const Combatant& fighter);
  // Where that lives which the goal names; empty for goals that name nothing of the kind.
  static std::vector<MapGridLayout::MapId> MapsOf(const QuestGoal& goal);
  // Which way to sail while nothing is in sight that the goal names, else empty.
  static std::string Way(const QuestGoal& goal);
};
