#include <gmock/gmock.h>

#include "common/content/DailyMissionDefinition.h"
#include "common/content/QuestCoordinates.h"
#include "common/content/QuestGoalDisplay.h"
#include "common/content/TrophyDefinition.h"

namespace {

std::vector<std::string> Pick(const DailyMissionDefinition& missions, std::string_view day) {
  std::vector<std::string> ids;
  for (const auto* mission : missions.PickForDay(day)) ids.push_back(mission->id);
  return ids;
}

DailyMissionDefinition Pool(std::vector<std::string> keys) {
  DailyMissionDefinition missions;
  for (const std::string& key : keys) {
    missions.pool.push_back({.id = "m" + std::to_string(missions.pool.size()), .requirementKey = key});
  }
  return missions;
}

TEST(DailyMissions, EverybodyGetsTheSameOnOneDay) {
  const DailyMissionDefinition missions = Pool({"a", "b", "c", "d", "e", "f", "g", "h"});
  // Client and server of every version must agree on these.
  EXPECT_THAT(Pick(missions, "2026-12-22"), testing::ElementsAre("m7", "m5", "m0", "m6", "m3"));
  EXPECT_THAT(Pick(missions, "2026-12-23"), testing::ElementsAre("m6", "m4", "m2", "m7", "m1"));
}

TEST(DailyMissions, OneForEachRequirementAndNoneWithoutWeight) {
  DailyMissionDefinition missions = Pool({"hit_npc", "HIT_NPC", "sink_npc", "sink_npc", "glitter"});
  missions.pool[4].weight = 0;
  EXPECT_EQ(Pick(missions, "2026-12-22").size(), 2u);

  missions.randomize = false;
  missions.pool[0].count = 0;
  EXPECT_THAT(Pick(missions, "any"), testing::ElementsAre("m1", "m2", "m3", "m4"));
  missions.missionsPerDay = -3;
  EXPECT_THAT(Pick(missions, "any"), testing::ElementsAre("m1"));
}

TEST(QuestGoals, CountWhatTheyName) {
  using enum QuestGoalType;
  const QuestGoal corsairs{.goalType = KillNPC, .targetName = "Red Korsar"},
      anyMonster{.goalType = KillMonster};
  EXPECT_TRUE(QuestGoalDisplay::MatchesKill(corsairs, "red korsar", KillNPC));
  EXPECT_FALSE(QuestGoalDisplay::MatchesKill(corsairs, "Red Korsar", KillMonster));
  EXPECT_TRUE(QuestGoalDisplay::MatchesKill(anyMonster, "Gloomtide", KillMonster));
  for (const char* key : {"hit_npc", "sink:X", "bonusmap:green"})
    EXPECT_TRUE(QuestGoalDisplay::IsSupportedEvent(key));
  for (const char* key : {"", "sink:", "Hit_Npc", "hit:X"})
    EXPECT_FALSE(QuestGoalDisplay::IsSupportedEvent(key)) << key;
}

TEST(QuestCoordinates, ReadPlacesOfTheSeaMaps) {
  const auto place = QuestCoordinates::TryParse(" 3/1: ba 12 ");
  ASSERT_TRUE(place);
  EXPECT_EQ(place->Row, 26);
  EXPECT_EQ(place->Column, 12);
  EXPECT_TRUE(QuestCoordinates::IsOnMap("3/1:AB 12", 3, 1));
  for (const std::string& bad :
       {std::string(), std::string("3/1:A1 12"), std::string("3/-1:AB 12"), std::string("3/1:AB 0"),
        std::string("3/1:AB:12"), std::string("3/1:AB12"), "3/1:AB 12" + std::string(56, ' ')}) {
    EXPECT_FALSE(QuestCoordinates::TryParse(bad)) << bad;
  }
}

TEST(TrophyShelf, ActivationCostsBySlotUpgradesByLevel) {
  TrophyShelfDefinition shelf;
  shelf.slots[1].goldCost = 5;
  shelf.levelUpCosts = {{.goldCost = 10}, {.goldCost = 20}};
  EXPECT_EQ(shelf.GetNextLevelCost(1, 0)->goldCost, 5);
  EXPECT_EQ(shelf.GetNextLevelCost(1, 2)->goldCost, 20);
  EXPECT_FALSE(shelf.GetNextLevelCost(1, 3));
  EXPECT_FALSE(shelf.GetNextLevelCost(3, 0));
  EXPECT_EQ(shelf.MaxSlotLevel(), 3);
}

}  // namespace
