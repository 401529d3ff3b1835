#include "game/progression/QuestText.h"

#include <algorithm>
#include <vector>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/MonsterTemplate.h"
#include "common/content/NpcNames.h"
#include "common/content/NpcPlaces.h"
#include "common/content/NpcTemplate.h"
#include "common/content/QuestGoalDisplay.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "game/hud/SlotIcon.h"

namespace {

constexpr size_t kMostMaps = 6;

std::string MapsOf(const QuestGoal& goal) {
  std::vector<std::string> maps;
  const auto add = [&](const auto& place) {
    std::string map = Format("{0}/{1}", place.mapNumber, place.mapLayer);
    if (place.count > 0 && std::ranges::count(maps, map) == 0) maps.push_back(std::move(map));
  };
  if (goal.goalType == QuestGoalType::KillNPC) {
    for (const NpcSpawnEntry& place : ContentOf<std::vector<NpcSpawnEntry>>()) {
      const NpcTemplate* npc = ContentOf<Catalogue<NpcTemplate>>().Find(place.npcPrefab);
      if (npc && EqualIgnoreCase(npc->npcName, goal.targetName)) add(place);
    }
  } else {
    for (const MonsterMapEntry& place : ContentOf<std::vector<MonsterMapEntry>>()) {
      if (EqualIgnoreCase(place.monsterPrefab, goal.targetName)) add(place);
    }
  }
  std::string text;
  for (size_t i = 0; i < std::min(maps.size(), kMostMaps); ++i) text += (i > 0 ? ", " : "") + maps[i];
  return maps.size() > kMostMaps ? text + "…" : text;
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
  return Format("{0}: {1} / {2}", QuestGoalDisplay::Action(goal), SlotIcon::Grouped(count),
                SlotIcon::Grouped(goal.requiredCount));
}
