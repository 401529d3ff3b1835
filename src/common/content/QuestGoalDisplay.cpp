/*
 * Words a goal as a short instruction in the player's language and decides which kills and
 * progress keys can count. Action switches on the goal's type and hands progress goals to
 * EventAction, which tries the whole key against kEvents first and then the prefixes that a name
 * follows. IsSupportedEvent accepts from the same table and prefixes, so an entry added to kEvents
 * is worded and accepted at once, while a new prefix needs a change in both functions.
 */
#include "common/content/QuestGoalDisplay.h"

#include <algorithm>
#include <array>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/NpcNames.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"

namespace {

struct EventText {
  std::string_view key, turkish, english;
};

constexpr EventText kEvents[] = {
    {"hit_npc", "NPC gemilerine isabet ettir", "Hit NPC ships"},
    {"chest_open", "Sandık aç", "Open chests"},
    {"tower_destroy", "Düşman kulesi yık", "Destroy enemy towers"},
    {"damage_monster", "Deniz canavarlarına hasar ver", "Deal damage to monsters"},
    {"workshop_craft", "Atölyede top üret", "Craft a cannon in the workshop"},
    {"sink_npc", "NPC gemisi batır", "Sink NPC ships"},
    {"hit_monster", "Canavarlara isabet ettir", "Hit monsters"},
    {"kill_monster", "Deniz canavarı öldür", "Defeat monsters"},
    {"quest_complete", "Görev tamamla", "Complete quests"},
    {"damage_npc", "NPC gemilerine hasar ver", "Deal damage to NPC ships"},
    {"pvp_kill", "Geçerli PvP zaferi kazan", "Earn eligible PvP victories"},
    {"boarding_win", "Başarılı ele geçirme yap", "Win boarding battles"},
    {"glitter_pickup", "Pırıltı topla", "Collect glitters"},
    {"bonusmap_complete", "Bonus harita tamamla", "Complete bonus maps"},
};
// A name follows these.
constexpr std::string_view kSink = "sink:", kKill = "kill:", kBonusMap = "bonusmap:";

}  // namespace

std::string QuestGoalDisplay::Action(const QuestGoal& goal) {
  const std::string target = NpcNames::Display(goal.targetName);
  switch (goal.goalType) {
    case QuestGoalType::KillMonster:
      return Format(HudUi::L("{0} öldür", "Defeat {0}"), target);
    case QuestGoalType::KillNPC:
      return Format(HudUi::L("{0} batır", "Sink {0}"), target);
    case QuestGoalType::KillPlayer:
      return HudUi::L("Oyuncu batır", "Sink players");
    case QuestGoalType::CollectGlitter:
      return HudUi::L("Pırıltı topla", "Collect glitters");
    case QuestGoalType::ReachCoord:
      return HudUi::L("Koordinata git: ", "Reach coordinate: ") + target;
    case QuestGoalType::ProgressEvent:
      return EventAction(goal.targetName);
  }
  // Reached only when goalType holds a number outside the enum; each named type has returned by
  // then.
  return target;
}

std::string QuestGoalDisplay::EventAction(std::string_view key) {
  for (const EventText& event : kEvents) {
    if (key == event.key) return HudUi::L(event.turkish, event.english);
  }
  // Without a colon find gives npos, and npos + 1 wraps to 0, so the whole key becomes the name;
  // "sink:Marduk" gives "Marduk".
  const std::string_view name = key.substr(key.find(':') + 1);
  if (key.starts_with(kBonusMap)) {
    return HudUi::L("Bonus harita tamamla: ", "Complete bonus map: ") +
           LocalizationManager::L("BONUSMAP_NAME_" + ToUpper(name), name);
  }
  // Keys carry the stable name, so it is turned back first: "sink:Marduk" is looked up as "Kingu".
  const std::string enemy = NpcNames::Display(TrophyProgressKeys::NameOfStable(name));
  if (key.starts_with(kSink)) return Format(HudUi::L("{0} batır", "Sink {0}"), enemy);
  if (key.starts_with(kKill)) return Format(HudUi::L("{0} öldür", "Defeat {0}"), enemy);
  return HudUi::L("Hedefi tamamla", "Complete objective");
}

bool QuestGoalDisplay::MatchesKill(const QuestGoal& goal, std::string_view targetName,
                                   QuestGoalType killedType) {
  // Relies on the order of QuestGoalType: the kill types stand first and KillPlayer is the last of
  // them, so CollectGlitter and what follows never match.
  if (killedType > QuestGoalType::KillPlayer || killedType != goal.goalType) return false;
  // A KillPlayer goal ignores its targetName even when one is set.
  return killedType == QuestGoalType::KillPlayer || goal.targetName.empty() ||
         EqualIgnoreCase(targetName, goal.targetName);
}

bool QuestGoalDisplay::IsSupportedEvent(std::string_view key) {
  return std::ranges::find(kEvents, key, &EventText::key) != std::end(kEvents) ||
         std::ranges::any_of(std::array{kSink, kKill, kBonusMap}, [&](std::string_view prefix) {
           // A bare "sink:" is refused, since a name must follow the prefix.
           return key.starts_with(prefix) && key.size() > prefix.size();
         });
}
