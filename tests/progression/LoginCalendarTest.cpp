#include "common/content/LoginBonusDefinition.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/progression/CaptainsDay.h"
#include "game/progression/PlayerDailyMissionsOnline.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "progression/CaptainAtWork.h"

namespace {

class LoginCalendar : public CaptainAtWork {
 protected:
  PlayerLoginBonusOnline& logins() { return Of<PlayerLoginBonusOnline>(); }
  static int64_t Sum(const std::vector<RewardBundle>& bundles, size_t count, QuestRewardType type) {
    int64_t sum = 0;
    for (size_t i = 0; i < count; ++i) {
      for (const QuestReward& reward : bundles[i % bundles.size()].rewards)
        sum += reward.rewardType == type ? reward.amount : 0;
    }
    return sum;
  }
};

TEST_F(LoginCalendar, ADayBeginsAtTheRestartAndCountsOnce) {
  EXPECT_EQ(logins().monthLogins, 1);  // by signing in
  SignIn();
  SetClock("2026-12-15 00:30");
  Run(31);
  EXPECT_EQ(logins().monthLogins, 1);
  SetClock("2026-12-15 08:59");
  Run(100);  // over the restart hour, and who stays at sea counts too
  EXPECT_EQ(logins().monthLogins, 2);
  SetClock("2026-12-14 12:00");  // the clock is put back
  Run(31);
  EXPECT_EQ(logins().monthLogins, 2);
}

TEST_F(LoginCalendar, EachGiftAndChestOfAMonthArrivesOnce) {
  SetClock("2027-01-01 09:30");
  SignIn();
  EXPECT_EQ(logins().monthLogins, 1);  // a new month
  const int64_t gold = Gold(), pearls = Of<PlayerWalletOnline>().pearl;
  for (int day = 2; day <= 31; ++day) {
    program.clock.TurnByHand(program.clock.UtcNow() + 24h);
    Run(31);
  }
  const auto& calendar = *Content().loginBonus;
  const auto bring = [&](QuestRewardType type) {
    return Sum(calendar.days, 31, type) - Sum(calendar.days, 1, type);
  };
  EXPECT_EQ(logins().monthLogins, 31);
  EXPECT_EQ(Gold(), gold + bring(QuestRewardType::Gold));
  EXPECT_EQ(Of<PlayerWalletOnline>().pearl, pearls + bring(QuestRewardType::Pearl));

  EXPECT_EQ(logins().ClaimableStages(), 3);
  for (int chest = 0; chest < 3; ++chest) EXPECT_EQ(logins().ServerClaimStage(), "ok");
  EXPECT_EQ(logins().ServerClaimStage(), "nothing_to_claim");
  EXPECT_EQ(Of<PlayerWalletOnline>().pearl,
            pearls + bring(QuestRewardType::Pearl) + Sum(calendar.stageRewards, 3, QuestRewardType::Pearl));
}

TEST_F(LoginCalendar, ALoadTestPlaysDaysThatNobodyElseNotices) {
  const auto days = [this] {
    return logins().lastDayKey.Get() + " " + Of<PlayerDailyMissionsOnline>().dayKey.Get();
  };
  const UtcTime october = *ParseTime("2026-10-01", "yyyy-MM-dd");
  CaptainsDay::PlayIn(october, 8);
  Run(31);
  EXPECT_EQ(days(), "2026-12-14 2026-12-14");
  CaptainsDay::PlayIn(october, 7);
  Run(31);
  EXPECT_EQ(days(), "2026-10-01 2026-10-01");
  EXPECT_EQ(Of<PlayerWeeklyContractsOnline>().monthKey.Get(), "2026-12");
  EXPECT_EQ(EventQuestManager::Instance()->eventDayKey.Get(), "2026-12-14");
}

TEST_F(LoginCalendar, WhatHasNoRoomWaitsForIt) {
  Content().loginBonus->days[1].rewards = {
      {.rewardType = QuestRewardType::Ammo, .amount = 500, .rewardId = "iron_shot"}};
  auto& ammo = Of<PlayerAmmoInventoryOnline>();
  const int32_t most = ammo.maxAmmoPerType;
  ammo.maxAmmoPerType = 100;
  const int32_t before = ammo.GetAmmoAmount("iron_shot");
  SetClock("2026-12-15 09:30");
  Run(31);
  EXPECT_EQ(logins().monthLogins, 2);
  EXPECT_TRUE(logins().HasPendingDayRewards());
  ammo.maxAmmoPerType = most;
  Run(70);
  EXPECT_FALSE(logins().HasPendingDayRewards());
  EXPECT_EQ(ammo.GetAmmoAmount("iron_shot"), before + 500);
}

}  // namespace
