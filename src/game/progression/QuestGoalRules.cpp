#include "game/progression/QuestGoalRules.h"

#include <algorithm>

#include "base/Text.h"

bool QuestGoalRules::MatchesKill(const QuestGoal& goal, std::string_view targetName,
                                 QuestGoalType killedType) {
  if (killedType > QuestGoalType::KillPlayer || killedType != goal.goalType) return false;
  return killedType == QuestGoalType::KillPlayer || goal.targetName.empty() ||
         EqualIgnoreCase(targetName, goal.targetName);
}

bool QuestGoalRules::IsSupportedEvent(std::string_view key) {
  constexpr std::string_view kKeys[] = {
      "hit_npc",  "chest_open",   "tower_destroy",  "damage_monster",    "workshop_craft",
      "sink_npc", "hit_monster",  "kill_monster",   "quest_complete",    "damage_npc",
      "pvp_kill", "boarding_win", "glitter_pickup", "bonusmap_complete",
  };
  constexpr std::string_view kPrefixes[] = {"sink:", "kill:", "bonusmap:"};
  return std::ranges::find(kKeys, key) != std::end(kKeys) || std::ranges::any_of(kPrefixes, [&](auto prefix) {
           return key.starts_with(prefix) && key.size() > prefix.size();
         });
}
