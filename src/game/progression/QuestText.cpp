#include "game/progression/QuestText.h"

#include <algorithm>
#include <vector>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/NpcNames.h"
#include "common/content/NpcPlaces.h"
#include "common/content/QuestGoalDisplay.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "engine/Clock.h"
#include "game/economy/MarketRules.h"
#include "game/progression/QuestGuide.h"
#include "game/server/ServerRestartManager.h"

namespace {

constexpr size_t kMostMaps = 6;

std::string MapsOf(const QuestGoal& goal) {
  const std::vector<MapGridLayout::MapId> maps = QuestGuide::MapsOf(goal);
  std::string text;
  for (size_t i = 0; i < std::min(maps.size(), kMostMaps); ++i)
    text += Format("{0}{1}/{2}", i > 0 ? ", " : "", maps[i].mapNumber, maps[i].mapLayer);
  return maps.size() > kMostMaps ? text + "…" : text;
}

std::string EventHint(const QuestGoal& goal) {
  if (const std::string menu = QuestGuide::MenuOf(goal); !menu.empty())
    return menu + " — " + HudUi::L("Harita ", "Map ") + MapsOf(goal);
  if (goal.targetName == TrophyProgressKeys::ChestOpen)
    return HudUi::L("Denizdeki sandığa anahtar götür. Anahtar markette satılır.",
                    "Bring a key to a chest at sea. The market sells keys.");
  if (goal.targetName.starts_with("bonusmap"))
    return HudUi::L(
        "Harita parçalarını deniz canavarları taşır, birkaçı da Mojo kazanında. Tamamlanan haritayı Eşya "
        "panelinden kullan.",
        "Sea monsters carry map pieces, and the Mojo cauldron has a few. Use the whole map from the Items "
        "panel.");
  return {};
}

std::string Hint(const QuestGoal& goal) {
  switch (goal.goalType) {
    case QuestGoalType::CollectGlitter:
      return HudUi::L("Denizdeki pırıltıya yaklaşarak topla.", "Sail close to glitters to collect them.");
    case QuestGoalType::KillMonster:
    case QuestGoalType::KillNPC: {
      const std::string maps = MapsOf(goal);
      if (maps.empty()) return {};
      return NpcNames::Display(goal.targetName) + " — " + HudUi::L("Harita ", "Map ") + maps +
             (goal.goalType == QuestGoalType::KillNPC ? HudUi::L(" · Top", " · Cannon")
                                                      : HudUi::L(" · Zıpkın", " · Harpoon"));
    }
    case QuestGoalType::ProgressEvent: {
      const AdmiralSpawnRule* admiral = QuestGuide::AdmiralOf(goal);
      if (!admiral) return EventHint(goal);
      return Format(
          HudUi::L("Aynı haritada {0} {1} batınca gelir (Harita {2}). {3} dakikada bir de {4}. haritaya "
                   "çıkar: duyuruyu izle.",
                   "Comes when {0} {1} ships are sunk on one map (map {2}), and every {3} minutes to map "
                   "{4}: watch for the announcement."),
          admiral->requiredKills, NpcNames::Display(admiral->triggerNpcName), MapsOf(goal),
          admiral->spawnEveryMinutes, admiral->timedMap);
    }
    default:
      return {};  // the goal itself says it all
  }
}

}  // namespace

std::string QuestText::Name(const QuestDefinition& quest) {
  return LocalizationManager::L("QUEST_NAME_" + ToUpper(quest.questId), quest.displayName);
}

std::string QuestText::Description(const QuestDefinition& quest) {
  std::string text = LocalizationManager::L("QUEST_DESC_" + ToUpper(quest.questId), quest.description) + '\n';
  for (const QuestGoal& goal : quest.goals) {
    if (const std::string hint = Hint(goal); !hint.empty()) text += '\n' + hint;
  }
  return std::string(Trim(text));
}

std::string QuestText::Goal(const QuestGoal& goal, int32_t count) {
  const size_t colon = goal.targetName.find(':');
  if (goal.goalType == QuestGoalType::ReachCoord && colon != std::string::npos)
    return FormatOrRaw(LocalizationManager::L("QUEST_ACTION_REACH_COORD", "Harita {0} - {1} noktasına git"),
                       goal.targetName.substr(0, colon), goal.targetName.substr(colon + 1));
  return QuestGoalDisplay::Action(goal) + HudUi::Colon() +
         Format("{0} / {1}", Grouped(count), Grouped(goal.requiredCount));
}

std::string QuestText::TimeLeft(const QuestDefinition& quest) {
  constexpr auto kShort = 1h;
  const auto* restarts = ServerRestartManager::Instance();
  if (!quest.isEventQuest || !restarts) return {};
  const auto left = restarts->GetNextRestartTime() - Clock::Current().UtcNow();
  const std::string text = Format(HudUi::L("Kalan süre: {0}", "Time left: {0}"), VipRotation::Format(left));
  return left < kShort ? "<color=#FF8F70>" + text + "</color>" : text;
}
