#include <set>

#include "base/Text.h"

#include "common/content/LevelRequirements.h"
#include "progression/CaptainAtWork.h"

namespace {

class Quests : public CaptainAtWork {
 protected:
  // Does what is asked, and no more.
  void Finish(const QuestDefinition& quest) {
    auto& quests = Of<PlayerQuestOnline>();
    for (size_t i = 0; i < quest.goals.size(); ++i) {
      while (quests.IsQuestActive(quest.questId) &&
             quests.GetProgress(quest)[i] < quest.goals[i].requiredCount) {
        const auto before = quests.GetProgress(quest)[i];
        Do(quest.goals[i]);
        ASSERT_TRUE(!quests.IsQuestActive(quest.questId) || quests.GetProgress(quest)[i] > before)
            << quest.questId << " does not count what it asks for";
      }
    }
    Run(1);
  }
  static int64_t GoldOf(const QuestDefinition& quest) {
    int64_t gold = 0;
    for (const QuestReward& reward : quest.rewards)
      gold += reward.rewardType == QuestRewardType::Gold ? reward.amount : 0;
    return gold;
  }
};

TEST_F(Quests, LeadThroughAllLevelsAndEachPaysOnce) {
  constexpr int32_t kLedUpTo = 5;
  auto& quests = Of<PlayerQuestOnline>();
  auto& level = Of<PlayerLevelOnline>();
  ASSERT_TRUE(quests.IsQuestActive("lv1_quest1"));  // a new captain need not look for it
  int64_t gold = Gold();
  for (int round = 0; round < 300; ++round) {
    const QuestDefinition* next = nullptr;
    for (const QuestDefinition* quest : quests.GetVisibleQuests()) {
      if (!quest->isEventQuest && (!next || quest->isLevelTest)) next = quest;
    }
    if (!next) {
      if (level.currentLevel == kMaxLevel) break;
      // Later, missions, contracts and hunting must add to what the quests bring.
      ASSERT_GE(level.currentLevel, kLedUpTo);
      level.ServerAddQuestXp(std::max(1, level.GetRequiredXpForCurrentLevel() - level.questXp));
      continue;
    }
    ASSERT_TRUE(quests.IsQuestActive(next->questId) || quests.ServerTryAcceptQuest(next->questId))
        << next->questId;
    Finish(*next);
    ASSERT_TRUE(quests.IsQuestCompleted(next->questId)) << next->questId;
    gold += GoldOf(*next);
    if (next->isLevelTest && level.currentLevel == kMaxLevel) gold += 20'000'000;  // the last level's gift
    EXPECT_EQ(Gold(), gold) << next->questId;
    for (const QuestGoal& goal : next->goals) Do(goal);
    EXPECT_FALSE(quests.ServerTryAcceptQuest(next->questId));
    EXPECT_EQ(Gold(), gold) << next->questId;
  }
  EXPECT_EQ(level.currentLevel, kMaxLevel);
  EXPECT_EQ(level.GetRequiredXpForCurrentLevel(), 0) << "no level comes after the last one";
  for (const QuestDefinition& quest : Content().quests)
    EXPECT_TRUE(quest.isEventQuest || quests.IsQuestCompleted(quest.questId)) << quest.questId;
}

TEST_F(Quests, AreThereAgainAfterASignIn) {
  EXPECT_FALSE(Of<PlayerQuestOnline>().ServerTryAcceptQuest("lv1_quest3"));  // comes after the first
  SinkNpc("Red Korsar");
  SinkNpc("Bilge Rats");
  Of<PlayerLevelOnline>().ServerAddQuestXp(INT32_MAX);
  Of<PlayerLevelOnline>().ServerAddQuestXp(5);
  SignIn();
  EXPECT_EQ(*Of<PlayerQuestOnline>().activeQuests.Find("lv1_quest1"), "1");
  EXPECT_EQ(Of<PlayerLevelOnline>().questXp, INT32_MAX);
}

TEST_F(Quests, OfEventsComeInTurnAndEachPaysOnceADay) {
  auto& pool = Content().eventQuests->eventQuestPool;
  pool.clear();
  for (const QuestDefinition& quest : Content().quests) {
    if (quest.isEventQuest) pool.push_back(quest.questId);
  }
  std::set<std::string> done;
  auto& quests = Of<PlayerQuestOnline>();
  for (size_t day = 0; day < (pool.size() + 1) / 2; ++day) {
    program.clock.TurnByHand(program.clock.UtcNow() + 24h);
    Run(1.5);
    for (const std::string_view id : Split(EventQuestManager::Instance()->todaysEventQuestIds.Get(), ';')) {
      const QuestDefinition& quest = *Content().quests.Find(id);
      const int64_t pearls = Of<PlayerWalletOnline>().pearl;
      ASSERT_TRUE(quests.ServerTryAcceptQuest(quest.questId)) << id;
      Finish(quest);
      EXPECT_EQ(Of<PlayerWalletOnline>().pearl, pearls + quest.rewards[0].amount) << id;
      EXPECT_FALSE(quests.ServerTryAcceptQuest(quest.questId)) << id;
      done.insert(quest.questId);
    }
  }
  EXPECT_EQ(done.size(), pool.size());
}

TEST_F(Quests, OfEventsEndWithTheGameDay) {
  const auto today = [] {
    const std::string ids = EventQuestManager::Instance()->todaysEventQuestIds;
    return std::vector<std::string>{ids.substr(0, ids.find(';')), ids.substr(ids.find(';') + 1)};
  };
  const auto first = today();
  ASSERT_TRUE(Of<PlayerQuestOnline>().ServerTryAcceptQuest(first[0]));
  Finish(*Content().quests.Find(first[0]));
  ASSERT_TRUE(Of<PlayerQuestOnline>().ServerTryAcceptQuest(first[1]));

  SetClock("2026-12-15 08:59");  // past midnight, and a restart of the server in between
  EventQuestManager::Instance()->object().Destroy();
  SignIn();  // before the server has read which quests the day has
  StartEvents();
  SignIn();
  EXPECT_EQ(today(), first);
  EXPECT_TRUE(Of<PlayerQuestOnline>().IsEventQuestDoneToday(first[0]));
  EXPECT_TRUE(Of<PlayerQuestOnline>().IsQuestActive(first[1]));

  SetClock("2026-12-15 09:00");
  Run(1.5);
  EXPECT_NE(today(), first);
  EXPECT_FALSE(Of<PlayerQuestOnline>().IsQuestActive(first[1]));
  EXPECT_FALSE(Of<PlayerQuestOnline>().IsEventQuestDoneToday(first[0]));
  EXPECT_TRUE(Of<PlayerQuestOnline>().IsQuestActive("lv1_quest1"));
}

// As of an update in the middle of the day: "Hunt one kind" has become "hunt, and collect".
TEST_F(Quests, BeginAnewWhenTheyHaveGotOtherGoals) {
  const QuestDefinition& quest = *Content().quests.Find(
      std::string(Split(EventQuestManager::Instance()->todaysEventQuestIds.Get(), ';')[0]));
  ASSERT_EQ(quest.goals.size(), 2u);
  PlayerSaveUtility::SaveString(7, "Quest_Active", quest.questId + "=40;lv1_quest1=2;");
  ship->Get<PlayerIdentityOnline>()->playerId = 0;  // writes nothing any more
  SignIn();
  EXPECT_EQ(*Of<PlayerQuestOnline>().activeQuests.Find(quest.questId), "0,0");
  EXPECT_EQ(*Of<PlayerQuestOnline>().activeQuests.Find("lv1_quest1"), "2");
}

TEST_F(Quests, StaffMayFinishThemAll) {
  Of<PlayerLevelOnline>().ServerAddQuestXp(3'000'000);
  EXPECT_GT(Of<PlayerQuestOnline>().ServerAdminCompleteAllQuests(), 0);
  EXPECT_EQ(Of<PlayerLevelOnline>().currentLevel, kMaxLevel);
  EXPECT_TRUE(Of<PlayerQuestOnline>().GetVisibleQuests().size() <= 2);  // those of today's event
}

// Who passed a test with too little experience, as older rules allowed, rises when it is there.
TEST_F(Quests, APassedTestIsNotLost) {
  PlayerSaveUtility::SaveString(7, "Quest_Completed", "lv1_test;lv2_test;lv6_quest6;");
  PlayerSaveUtility::SaveInt(7, "ProgressionXpRepair_v1", 0);
  PlayerSaveUtility::SaveInt(7, "QuestXp", 30'000);
  ship->Get<PlayerIdentityOnline>()->playerId = 0;  // writes nothing any more
  SignIn();
  EXPECT_EQ(Of<PlayerLevelOnline>().questXp, 58'000);
  EXPECT_EQ(Of<PlayerLevelOnline>().currentLevel, 3);
  SignIn();
  EXPECT_EQ(Of<PlayerLevelOnline>().questXp, 58'000);
}

}  // namespace
