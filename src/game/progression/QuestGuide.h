// Shows the captain the way to what the quests under way ask for.
#pragma once

#include <string>
#include <vector>

#include "base/Color.h"
#include "common/content/QuestDefinition.h"
#include "common/maps/MapGridLayout.h"

class Combatant;
struct AdmiralSpawnRule;

struct QuestGuide {
  using Goals = std::vector<const QuestGoal*>;

  static constexpr Color GlitterColor = Color::Hex(0xFFEB04);

  // What can be seen on the sea has a colour, the same on the minimap and in the list of quests.
  struct Mark {
    const QuestGoal* goal;
    Color color;
  };
  static std::vector<Mark> MarksOf(const Goals& goals);
  // Whether the goal names that ship or monster.
  static bool Wants(const QuestGoal& goal, const Combatant& fighter);
  // What brings the admiral whom the goal names; null when it names none.
  static const AdmiralSpawnRule* AdmiralOf(const QuestGoal& goal);
  // Where in the menus that is done which the goal asks for, "Ship → Workshop"; empty for deeds at sea.
  static std::string MenuOf(const QuestGoal& goal);
  // Where that lives which the goal names, or an admiral's crew, or where the menu serves; empty for goals
  // that name nothing of the kind.
  static std::vector<MapGridLayout::MapId> MapsOf(const QuestGoal& goal);
  // Which way to sail while nothing is in sight that the goal names, else empty.
  static std::string Way(const QuestGoal& goal);
  // Across which edge of a map another one lies.
  static std::string Heading(MapGridLayout::MapId from, MapGridLayout::MapId to);
};
