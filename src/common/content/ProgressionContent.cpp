#include <algorithm>
#include <map>
#include <set>

#include "common/content/ContentGroups.h"
#include "common/content/LevelRequirements.h"
#include "common/content/QuestCoordinates.h"
#include "common/content/QuestGoalDisplay.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/maps/MapRulesOnline.h"

namespace {

bool SomeNpcIs(const Catalogues& all, std::string_view npcName) {
  npcName = TrophyProgressKeys::NameOfStable(npcName);
  return std::ranges::any_of(all.npcs, [&](const NpcTemplate& npc) { return npc.npcName == npcName; });
}

// A window tells captains where to look for the target, so it must sail somewhere. Seasonal ships come with
// their event.
bool HasPlace(const Catalogues& all, std::string_view npcName) {
  return std::ranges::any_of(*all.rosters, [&](const NpcSpawnEntry& row) {
    const NpcTemplate* npc = all.npcs.Find(row.npcPrefab);
    return npc && npc->npcName == npcName;
  });
}

void CheckKey(ContentLoader& loader, const Catalogues& all, std::string_view key) {
  const size_t colon = key.find(':');
  if (colon == std::string_view::npos) return;
  const std::string_view kind = key.substr(0, colon), name = key.substr(colon + 1);
  const bool known = kind == "bonusmap"
                         ? std::ranges::any_of(all.bonusMaps->maps, [&](auto& map) { return map.id == name; })
                     : kind == "kill" ? all.monsters.Has(name)
                     : kind == "sink" ? SomeNpcIs(all, name)
                     : kind == "hit"  ? SomeNpcIs(all, name) || all.monsters.Has(name)
                                      : false;
  loader.Require(known, Format("\"{0}\" names nothing that exists", key));
}

void CheckGoal(ContentLoader& loader, const Catalogues& all, const QuestDefinition& quest,
               const QuestGoal& goal) {
  loader.Within("requiredCount", goal.requiredCount, 1, 100'000'000);
  switch (goal.goalType) {
    case QuestGoalType::KillMonster:
      loader.Known(all.monsters, goal.targetName);
      break;
    case QuestGoalType::KillNPC:
      loader.Require(quest.questId.starts_with("halloween_") ? SomeNpcIs(all, goal.targetName)
                                                             : HasPlace(all, goal.targetName),
                     Format("\"{0}\" is no npcName of a ship in enemies/rosters.json", goal.targetName));
      break;
    case QuestGoalType::ReachCoord: {
      const auto place = QuestCoordinates::TryParse(goal.targetName);
      loader.Require(place && MapRulesOnline::IsSeaMap(place->MapNumber, place->MapLayer) &&
                         place->Row <= 60 && place->Column <= 60,
                     Format("\"{0}\" is no place on a sea map", goal.targetName));
      break;
    }
    case QuestGoalType::ProgressEvent:
      loader.Require(QuestGoalDisplay::IsSupportedEvent(goal.targetName),
                     Format("quests do not count \"{0}\"", goal.targetName));
      CheckKey(loader, all, goal.targetName);
      break;
    case QuestGoalType::KillPlayer:
    case QuestGoalType::CollectGlitter:
      break;
  }
}

void CheckRewards(ContentLoader& loader, const Catalogues& all, const std::vector<QuestReward>& rewards) {
  for (const QuestReward& reward : rewards) {
    loader.Within("amount", reward.amount, 1, 1'000'000'000'000);
    CheckGoods(loader, all, EnumName(reward.rewardType), reward.rewardId);
  }
}

// The windows put display names for internal ones, so a text must not use an internal name as a word of its
// own.
void CheckWording(ContentLoader& loader, const Catalogues& all, const QuestDefinition& quest) {
  for (const NpcTemplate& npc : all.npcs) {
    if (npc.npcName == npc.displayName) continue;
    for (const std::string* text :
         {&quest.displayName, &quest.displayNameEnglish, &quest.description, &quest.descriptionEnglish}) {
      if (text->find(npc.npcName) == std::string::npos) continue;
      loader.Fault(Format("write \"{0}\", not \"{1}\"", npc.displayName, npc.npcName));
    }
  }
}

void CheckQuests(ContentLoader& loader, const Catalogues& all) {
  std::map<int32_t, int> tests;  // by level
  loader.Each(all.quests, [&](const QuestDefinition& quest) {
    loader.Require(!IsBlank(quest.description) && !IsBlank(quest.descriptionEnglish),
                   "description or descriptionEnglish is missing");
    loader.Within("requiredLevel", quest.requiredLevel, 1, kMaxLevel);
    loader.Require(!quest.goals.empty(), "goals is empty");
    for (const QuestGoal& goal : quest.goals) CheckGoal(loader, all, quest, goal);
    CheckRewards(loader, all, quest.rewards);
    CheckWording(loader, all, quest);
    for (const std::string& before : quest.prerequisiteQuestIds) loader.Known(all.quests, before);
    if (quest.isLevelTest) ++tests[quest.requiredLevel];
  });
  for (int level = 1; level < kMaxLevel; ++level) {
    loader.In(all.quests.File(), Format("level {0}", level));
    loader.Require(tests[level] == 1, "must have exactly one level test, or nobody passes the level");
  }
}

void CheckTrophies(ContentLoader& loader, const Catalogues& all) {
  loader.Each(all.trophyShelves, [&](const TrophyShelfDefinition& shelf) {
    loader.Require(!shelf.slots.empty(), "slots is empty");
  });
  loader.Each(all.trophies, [&](const TrophyDefinition& trophy) {
    loader.Known(all.trophyShelves, trophy.shelfId);
    loader.Require(trophy.statKey != TrophyStat::None, "statKey is missing");
    loader.Require(trophy.effectText.find("{0}") != std::string::npos &&
                       trophy.effectTextEnglish.find("{0}") != std::string::npos,
                   "effectText and effectTextEnglish need {0}, the place of the value");
    loader.Require(!trophy.unlockRequirements.empty() && !trophy.levels.empty(),
                   "needs requirements and levels");
    for (const TrophyRequirement& requirement : trophy.unlockRequirements) {
      loader.Within("requiredCount", requirement.requiredCount, 1, 1'000'000'000);
      CheckKey(loader, all, requirement.requirementKey);
    }
  });
}

// Quests and missions share their pictures: one for each kind of deed.
std::string IconOfDeed(std::string_view key) {
  if (key.starts_with("sink:") || key.ends_with("_npc")) return "Icons/quest_sink";
  if (key.starts_with("kill:") || key.ends_with("_monster")) return "Icons/quest_hunt";
  if (key.starts_with("pvp_") || key.starts_with("boarding_")) return "Icons/quest_duel";
  if (key == "glitter_pickup" || key == "chest_open") return "Icons/quest_glitter";
  return "Icons/quest_deed";
}

std::string IconOfQuest(const QuestDefinition& quest) {
  if (quest.isLevelTest) return "Icons/quest_test";
  if (quest.goals.empty()) return "Icons/quest_deed";
  const QuestGoal& goal = quest.goals.front();
  switch (goal.goalType) {
    case QuestGoalType::KillMonster:
      return "Icons/quest_hunt";
    case QuestGoalType::KillNPC:
      return "Icons/quest_sink";
    case QuestGoalType::KillPlayer:
      return "Icons/quest_duel";
    case QuestGoalType::CollectGlitter:
      return "Icons/quest_glitter";
    case QuestGoalType::ReachCoord:
      return "Icons/quest_travel";
    case QuestGoalType::ProgressEvent:
      break;
  }
  return IconOfDeed(goal.targetName);
}

}  // namespace

void ReadProgression(ContentLoader& loader, Catalogues& catalogues) {
  loader.Read(catalogues.quests);
  loader.Read(catalogues.trophyShelves);
  loader.Read(catalogues.trophies);
  loader.Read(catalogues.dailyMissions);
  loader.Read(catalogues.contracts);
  loader.Read(catalogues.loginBonus);
  loader.Read(catalogues.battleRanks);
  loader.Read(catalogues.ranks);

  for (QuestDefinition& quest : catalogues.quests) {
    if (quest.icon == "Icons/" + quest.questId) quest.icon = IconOfQuest(quest);
  }
  for (DailyMissionDefinition::Mission& mission : catalogues.dailyMissions->pool) {
    if (mission.icon.empty()) mission.icon = IconOfDeed(mission.requirementKey);
  }
  for (BattleRankDefinition& rank : catalogues.battleRanks) {
    if (rank.icon.empty()) rank.icon = "Ranks/battle_" + std::to_string(rank.rankId);
  }
  for (RankDefinition& rank : catalogues.ranks) {
    if (rank.icon.empty()) rank.icon = "Ranks/rank_" + std::to_string(rank.rankId);
  }
}

void CheckProgression(ContentLoader& loader, const Catalogues& all) {
  CheckQuests(loader, all);
  CheckTrophies(loader, all);

  std::set<std::string> missions;
  for (const auto& mission : all.dailyMissions->pool) {
    loader.In(all.dailyMissions.file, mission.id);
    loader.Require(!mission.id.empty() && missions.insert(mission.id).second,
                   "the id is missing or there twice");
    loader.Within("count", mission.count, 1, 1'000'000);
    loader.Require(!mission.requirementKey.empty(), "requirementKey is missing");
    CheckKey(loader, all, mission.requirementKey);
    CheckRewards(loader, all, mission.rewards);
  }
  loader.In(all.dailyMissions.file, {});
  CheckRewards(loader, all, all.dailyMissions->allCompleteBonus);

  loader.Each(all.contracts, [&](const WeeklyContract& contract) {
    loader.Require(!IsBlank(contract.title) && !IsBlank(contract.titleEnglish),
                   "title or titleEnglish is missing");
    loader.Within("count", contract.count, 1, 1'000'000);
    loader.Within("minimumLevel", contract.minimumLevel, 1, kMaxLevel);
    CheckKey(loader, all, contract.eventKey);
  });
  loader.In(all.contracts.File(), {});
  loader.Within("the number of contracts", all.contracts.Size(), 1, 64);

  loader.In(all.loginBonus.file, {});
  loader.Within("the number of days", all.loginBonus->days.size(), 31, 31);
  loader.Within("the number of stageRewards", all.loginBonus->stageRewards.size(), 3, 100);
  for (const auto* bundles : {&all.loginBonus->days, &all.loginBonus->stageRewards}) {
    for (const RewardBundle& bundle : *bundles) {
      loader.Require(!bundle.rewards.empty(), "a day or stage brings nothing");
      CheckRewards(loader, all, bundle.rewards);
    }
  }

  // Rewards are paid rank by rank, in the order of the ids.
  int32_t nextId = 1;
  int64_t points = 0;
  loader.Each(all.battleRanks, [&](const BattleRankDefinition& rank) {
    loader.Require(rank.rankId == nextId++, "the ids must count from 1 without gaps");
    loader.Require(rank.requiredBattlePoint > points, "requiredBattlePoint must rise from rank to rank");
    points = rank.requiredBattlePoint;
    loader.Require(!IsBlank(rank.rankName), "rankName is missing");
    if (rank.rewardSpecialSkinId > 0) CheckSkin(loader, all, rank.rewardSpecialSkinId);
    for (const auto& reward : rank.extraRewards)
      CheckGoods(loader, all, EnumName(reward.kind), reward.itemId);
  });
  nextId = 11;
  loader.Each(all.ranks, [&](const RankDefinition& rank) {
    loader.Require(rank.rankId == nextId++, "the ids must count from 11");
    loader.Require(!IsBlank(rank.rankName), "rankName is missing");
  });
  loader.In(all.ranks.File(), {});
  loader.Require(nextId == 20, "there must be nine ranks, 11 to 19");
}
