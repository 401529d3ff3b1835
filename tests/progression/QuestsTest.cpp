#include <gtest/gtest.h>

#include "common/content/Catalogues.h"
#include "common/content/LevelRequirements.h"
#include "common/content/QuestCoordinates.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/SeaWorld.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerShip.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "net/MemoryTransport.h"
#include "net/Network.h"

namespace {

// A server with the game's own tables, and one captain.
class Quests : public testing::Test {
 protected:
  Quests() {
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    Network::Current().StartServer(wires.Listen());
    BuildSeaWorld(program.scene, Content());
    RegisterPlayerShip(program.scene);
    ship = SignIn();
    Run(20);  // the ship comes to its place
  }
  Object* SignIn() {
    Object& object = program.scene.Instantiate(kPlayerShipTemplate);
    object.Get<PlayerIdentityOnline>()->playerId = 7;
    Network::Current().Spawn(object);
    for (const auto& part : object.components()) {
      if (auto* module = CastComponent<PlayerModule>(part.get())) module->ServerLoad(7);
    }
    return &object;
  }
  template <class Part>
  Part& Of() {
    return *ship->Get<Part>();
  }
  void Run(int frames) {
    for (; frames > 0; --frames) {
      program.clock.Advance(0.1);
      program.RunFrame();
    }
  }
  void Sail(const std::string& coordinate) {
    const auto to = *QuestCoordinates::TryParse(coordinate);
    const OnlineSeaMap& sea = *MapGridLayout::Instance()->GetMap(to.MapNumber, to.MapLayer);
    Of<ShipMovement>().ServerPlaceOnMap(
        to.MapNumber, to.MapLayer,
        {sea.GetWorldXForColumn(to.Column) + 1, sea.GetWorldYForRowIndex(to.Row) - 1});
    Run(15);
  }
  // As the game reports it.
  void Do(const QuestGoal& goal) {
    auto& quests = Of<PlayerQuestOnline>();
    for (int i = 0; i < goal.requiredCount; ++i) {
      switch (goal.goalType) {
        case QuestGoalType::CollectGlitter:
          quests.ServerNotifyGlitter();
          break;
        case QuestGoalType::ReachCoord:
          return Sail(goal.targetName);
        case QuestGoalType::ProgressEvent:
          return quests.ServerNotifyProgress(goal.targetName, goal.requiredCount);
        default:
          quests.ServerNotifyKill(goal.targetName, goal.goalType);
      }
    }
  }

  TemporaryFolder folder;
  Program program{{.dataFolder = folder.path(),
                   .resourceFolders = {CORVANE_SOURCE_DIR "/content"},
                   .showsInterface = false}};
  const Program::Use use{program};
  MemoryNetwork wires;
  Object* ship = nullptr;
};

TEST_F(Quests, LeadThroughAllLevelsAndEachPaysOnce) {
  auto& quests = Of<PlayerQuestOnline>();
  auto& level = Of<PlayerLevelOnline>();
  int64_t gold = Of<PlayerWalletOnline>().gold;
  for (int round = 0; round < 300; ++round) {
    const auto visible = quests.GetVisibleQuests();
    if (visible.empty()) {
      if (level.currentLevel == kMaxLevel) break;
      // The first level is left by quests alone; later missions, contracts and ranks must add to them.
      ASSERT_GT(level.currentLevel, 1);
      level.ServerAddQuestXp(std::max(1, level.GetRequiredXpForCurrentLevel() - level.questXp));
      continue;
    }
    const QuestDefinition& quest = *visible.front();
    ASSERT_TRUE(quests.IsQuestActive(quest.questId) || quests.ServerTryAcceptQuest(quest.questId))
        << quest.questId;
    for (const QuestGoal& goal : quest.goals) Do(goal);
    ASSERT_TRUE(quests.IsQuestCompleted(quest.questId)) << quest.questId;
    for (const QuestReward& reward : quest.rewards)
      gold += reward.rewardType == QuestRewardType::Gold ? reward.amount : 0;
    if (quest.isLevelTest && level.currentLevel == kMaxLevel)
      gold += 20'000'000;  // the gift of the last level
    EXPECT_EQ(Of<PlayerWalletOnline>().gold, gold) << quest.questId;
    for (const QuestGoal& goal : quest.goals) Do(goal);
    EXPECT_FALSE(quests.ServerTryAcceptQuest(quest.questId));
  }
  EXPECT_EQ(level.currentLevel, kMaxLevel);
  for (const QuestDefinition& quest : Content().quests)
    EXPECT_TRUE(quest.isEventQuest || quests.IsQuestCompleted(quest.questId)) << quest.questId;
}

TEST_F(Quests, AreThereAgainAfterASignIn) {
  auto& quests = Of<PlayerQuestOnline>();
  EXPECT_FALSE(quests.ServerTryAcceptQuest("lv1_quest2"));  // comes after the first
  ASSERT_TRUE(quests.ServerTryAcceptQuest("lv1_quest1"));
  quests.ServerNotifyKill("Red Korsar", QuestGoalType::KillNPC);
  quests.ServerNotifyKill("Bilge Rats", QuestGoalType::KillNPC);
  Of<PlayerLevelOnline>().ServerAddQuestXp(INT32_MAX);
  Of<PlayerLevelOnline>().ServerAddQuestXp(5);
  ship->Destroy();
  Run(2);
  ship = SignIn();
  EXPECT_EQ(*Of<PlayerQuestOnline>().activeQuests.Find("lv1_quest1"), "1");
  EXPECT_EQ(Of<PlayerLevelOnline>().questXp, INT32_MAX);
}

}  // namespace
