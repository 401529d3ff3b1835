#include "game/progression/QuestGuide.h"

#include <algorithm>
#include <cstdlib>
#include <map>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/MonsterTemplate.h"
#include "common/content/NpcNames.h"
#include "common/content/NpcPlaces.h"
#include "common/content/NpcTemplate.h"
#include "common/content/QuestCoordinates.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/OwnShip.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/npc/Enemy.h"
#include "game/progression/PlayerLevelOnline.h"

namespace {

using MapId = MapGridLayout::MapId;

const ProgramLocal<std::map<std::pair<QuestGoalType, std::string>, size_t>> colorOfPrey;

bool IsInSight(const QuestGoal& goal, const MapLocationOnline& own) {
  return std::ranges::any_of(Scene::Current().All<Combatant>(), [&](const Combatant* fighter) {
    return fighter->currentHp > 0 && own.IsSameMap(fighter->Sibling<MapLocationOnline>()) &&
           QuestGuide::Wants(goal, *fighter);
  });
}

}  // namespace

// Along the row first, as every map of a row may be entered before those above it.
std::string QuestGuide::Heading(MapId from, MapId to) {
  const auto here = MapGridLayout::MapToGrid(from.mapNumber, from.mapLayer),
             there = MapGridLayout::MapToGrid(to.mapNumber, to.mapLayer);
  const std::string way =
      there.col > here.col
          ? HudUi::L("Harita {0}: doğu kenarına yelken aç.", "Map {0}: sail to the eastern edge.")
      : there.col < here.col
          ? HudUi::L("Harita {0}: batı kenarına yelken aç.", "Map {0}: sail to the western edge.")
      : there.row > here.row
          ? HudUi::L("Harita {0}: kuzey kenarına yelken aç.", "Map {0}: sail to the northern edge.")
          : HudUi::L("Harita {0}: güney kenarına yelken aç.", "Map {0}: sail to the southern edge.");
  return Format(way, Format("{0}/{1}", to.mapNumber, to.mapLayer));
}

std::vector<QuestGuide::Mark> QuestGuide::MarksOf(const Goals& goals) {
  constexpr Color kColors[] = {Color::Hex(0xFFFFFF), Color::Hex(0x5CE6FF), Color::Hex(0xFF9BD2),
                               Color::Hex(0xC4FF5C)};
  const auto preyOf = [](const QuestGoal& goal) {
    return std::pair(goal.goalType, ToLower(goal.targetName));
  };
  // Players learn a colour: it stays until its last goal is done.
  std::erase_if(*colorOfPrey, [&](const auto& known) {
    return std::ranges::none_of(goals, [&](const QuestGoal* goal) { return preyOf(*goal) == known.first; });
  });
  const auto colorOf = [&](const QuestGoal& goal) {
    const auto [prey, isNew] = colorOfPrey->try_emplace(preyOf(goal), 0);
    const auto isTaken = [&](size_t color) {
      return std::ranges::any_of(*colorOfPrey, [&](const auto& other) {
        return other.first != prey->first && other.second == color;
      });
    };
    while (isNew && prey->second + 1 < std::size(kColors) && isTaken(prey->second)) ++prey->second;
    return kColors[prey->second];
  };
  std::vector<Mark> marks;
  for (const QuestGoal* goal : goals) {
    if (goal->goalType == QuestGoalType::CollectGlitter)
      marks.push_back({goal, GlitterColor});
    else if ((!MapsOf(*goal).empty() && MenuOf(*goal).empty()) ||
             goal->targetName.starts_with(TrophyProgressKeys::Sink("")))
      marks.push_back({goal, colorOf(*goal)});
  }
  return marks;
}

bool QuestGuide::Wants(const QuestGoal& goal, const Combatant& fighter) {
  const auto* enemy = dynamic_cast<const Enemy*>(&fighter);
  return enemy && enemy->IsNamedBy(goal);
}

const AdmiralSpawnRule* QuestGuide::AdmiralOf(const QuestGoal& goal) {
  if (goal.goalType != QuestGoalType::ProgressEvent) return nullptr;
  const auto& rules = ContentOf<std::vector<AdmiralSpawnRule>>();
  const auto found = std::ranges::find_if(rules, [&](const AdmiralSpawnRule& rule) {
    const NpcTemplate* admiral = ContentOf<Catalogue<NpcTemplate>>().Find(rule.admiralPrefab);
    return admiral && !rule.triggerNpcName.empty() &&
           goal.targetName == TrophyProgressKeys::Sink(admiral->npcName);
  });
  return found == rules.end() ? nullptr : &*found;
}

std::string QuestGuide::MenuOf(const QuestGoal& goal) {
  return goal.targetName == "workshop_craft"
             ? HudUi::L("Gemi", "Ship") + " → " + HudUi::L("Atölye", "Workshop")
             : std::string();
}

std::vector<MapId> QuestGuide::MapsOf(const QuestGoal& goal) {
  std::vector<MapId> maps;
  const auto add = [&maps](const auto& place) {
    const MapId map = {place.mapNumber, place.mapLayer};
    if (place.count > 0 && std::ranges::count(maps, map) == 0) maps.push_back(map);
  };
  const AdmiralSpawnRule* admiral = AdmiralOf(goal);
  if (admiral || goal.goalType == QuestGoalType::KillNPC) {
    const std::string& crew = admiral ? admiral->triggerNpcName : goal.targetName;
    const auto counts = [admiral](int32_t map) {
      return !admiral || admiral->minMap < 1 || (map >= admiral->minMap && map <= admiral->maxMap);
    };
    for (const NpcSpawnEntry& place : ContentOf<std::vector<NpcSpawnEntry>>()) {
      const NpcTemplate* npc = ContentOf<Catalogue<NpcTemplate>>().Find(place.npcPrefab);
      if (npc && EqualIgnoreCase(npc->npcName, crew) && counts(place.mapNumber)) add(place);
    }
  } else if (goal.goalType == QuestGoalType::KillMonster) {
    for (const MonsterMapEntry& place : ContentOf<std::vector<MonsterMapEntry>>()) {
      if (EqualIgnoreCase(place.monsterPrefab, goal.targetName)) add(place);
    }
  } else if (!MenuOf(goal).empty()) {
    for (int32_t map = 1; map <= PlayerWorkshopOnline::LastMap; ++map)
      maps.insert(maps.end(), {{map, 1}, {map, 2}});
  } else if (const auto place = QuestCoordinates::TryParse(goal.targetName)) {
    maps.push_back({place->MapNumber, place->MapLayer});
  }
  return maps;
}

std::string QuestGuide::Way(const QuestGoal& goal) {
  const auto* own = OfOwnShip<MapLocationOnline>();
  const auto* level = OfOwnShip<PlayerLevelOnline>();
  if (!own || !level) return {};
  std::vector<MapId> maps = MapsOf(goal);
  std::erase_if(maps, [level](MapId map) { return !level->CanAccessMap(map.mapNumber); });
  const MapId here = {own->mapNumber, own->mapLayer};
  if (maps.empty()) return {};
  if (std::ranges::count(maps, here) > 0) {
    if (const std::string menu = MenuOf(goal); !menu.empty()) return menu;
    if (goal.goalType == QuestGoalType::ReachCoord || IsInSight(goal, *own)) return {};
    const AdmiralSpawnRule* admiral = AdmiralOf(goal);
    return admiral
               ? Format(HudUi::L("Burada {0} batır: amiral gelir.", "Sink {0} here, and the admiral comes."),
                        NpcNames::Display(admiral->triggerNpcName))
               : HudUi::L("Yakında yok: biraz dolaş.", "None nearby: sail around.");
  }
  if (MapRulesOnline::IsSpecialMap(here.mapNumber, here.mapLayer))
    return HudUi::L("Önce bu haritadan ayrıl.", "Leave this map first.");
  const auto away = [from = MapGridLayout::MapToGrid(here.mapNumber, here.mapLayer)](MapId map) {
    const auto to = MapGridLayout::MapToGrid(map.mapNumber, map.mapLayer);
    return std::abs(to.col - from.col) + std::abs(to.row - from.row);
  };
  const MapId nearest = *std::ranges::min_element(maps, {}, away);
  if (MapRulesOnline::IsHuntMap(nearest.mapNumber, nearest.mapLayer))
    return HudUi::L("Av Tılsımı seni oraya götürür.", "A Hunt Talisman takes you there.");
  return Heading(here, nearest);
}
