#include "CaptainAtWork.h"
#include "game/combat/PvpFarmGuard.h"
#include "game/progression/PlayerDailyMissionsOnline.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/progression/PlayerRankingRequestOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/progression/SeasonLeague.h"
#include "game/social/DuelCounters.h"
#include "game/staff/Punishments.h"

namespace {

struct Duels : Component {
  DuelCounters counters;
  void OnCreate() override { counters.Load(*this); }
};

// The server's clock is wrong on Monday, the 14th of December 2026, for as long as it seems to be an hour.
struct WrongClock : CaptainAtWork {
  void GoTo(std::string_view moment) {
    SetClock(moment);
    Run(62);
  }
  void Fight(int64_t points) { Of<PlayerRankingStatsOnline>().ServerAddBattlePoint(points); }
  std::string_view ClaimTheWeeksGlitter() {
    Do("glitter_pickup");
    PlayerWeeklyContractsOnline::ServerForward(*ship, "glitter_pickup", 299);
    return Of<PlayerWeeklyContractsOnline>().ServerClaim(Of<PlayerWeeklyContractsOnline>().weekKey,
                                                         "week_glitter");
  }
  int64_t SeasonScore() { return Of<PlayerRankingRequestOnline>().ServerBuildSeasonInfo().myScore; }
};

struct WrongForAnHour : WrongClock, testing::WithParamInterface<const char*> {};

TEST_P(WrongForAnHour, StopsNothingAndBringsNothingTwice) {
  program.scene.Add("Rankings").Add<RankingManagerOnline>();
  Run(1);
  const auto& quests = *EventQuestManager::Instance();
  Fight(5000);
  EXPECT_EQ(ClaimTheWeeksGlitter(), "ok");
  Punishments::Ban(77, 24 * 60, "", "");
  auto& farmGuard = PvpFarmGuard::Current();
  auto& duels = program.scene.Add("Duels").Add<Duels>().counters;
  Run(0.5);
  for (int kill = 0; kill < PvpFarmGuard::KillsPerPairPerDay; ++kill) EXPECT_TRUE(farmGuard.CountKill(7, 8));
  duels.Add("w7", 5);
  const int64_t before = SeasonScore();
  const std::string today = quests.todaysEventQuestIds;

  const std::string_view wrong = GetParam();
  SetClock(wrong);
  Run(90);
  program.clock.SetUtc(program.clock.UtcNow() + 1h);
  Run(90);
  Fight(100);
  std::ignore = Punishments::IsAccountBanned(77);
  const std::string wrongWeek = Of<PlayerWeeklyContractsOnline>().weekKey;
  EXPECT_EQ(ClaimTheWeeksGlitter(), wrongWeek == "2026-12-14" ? "already_claimed" : "ok");
  const int32_t counted = Of<PlayerLoginBonusOnline>().totalLogins;
  const bool wasAhead = wrong > "2026-12-15", isNextDayHad = wrong.starts_with("2026-12-15");
  EXPECT_EQ(counted, wasAhead ? 2 : 1);
  const std::string picked = quests.todaysEventQuestIds;
  EXPECT_EQ(picked == today, !wasAhead);

  GoTo("2026-12-14 12:03");
  SignIn();
  Fight(100);
  EXPECT_GE(SeasonScore(), before + 100);
  EXPECT_EQ(Of<PlayerLoginBonusOnline>().totalLogins, counted) << "today was had";
  EXPECT_EQ(quests.todaysEventQuestIds.Get(), picked);
  EXPECT_FALSE(farmGuard.CountKill(7, 8));
  EXPECT_EQ(duels.Today("w7"), 5);
  EXPECT_TRUE(Punishments::IsAccountBanned(77));
  EXPECT_GE(Of<PlayerWeeklyContractsOnline>().Count("month_glitter"), 300) << "nobody's work is gone";
  EXPECT_EQ(ClaimTheWeeksGlitter(), "already_claimed");

  GoTo("2026-12-15 09:00");
  EXPECT_EQ(Of<PlayerLoginBonusOnline>().totalLogins, counted + (isNextDayHad ? 0 : 1));
  EXPECT_EQ(Of<PlayerDailyMissionsOnline>().dayKey.Get(), "2026-12-15");
  EXPECT_EQ(quests.eventDayKey.Get(), "2026-12-15");
  EXPECT_TRUE(farmGuard.CountKill(7, 8));
  EXPECT_EQ(duels.Today("w7"), 0);
  GoTo("2026-12-21 09:00");
  EXPECT_EQ(Of<PlayerWeeklyContractsOnline>().weekKey.Get(), "2026-12-21");
  EXPECT_EQ(ClaimTheWeeksGlitter(), wrongWeek == "2026-12-21" ? "already_claimed" : "ok");
  const auto& rankings = *RankingManagerOnline::Instance();
  const int32_t december = SeasonLeague::Parse("2026-12");
  EXPECT_TRUE(rankings.ServerGetSeasonResults(december).empty()) << "it has not ended";
  const int64_t score = SeasonScore();
  GoTo("2027-01-01 09:00");
  EXPECT_EQ(Of<PlayerWeeklyContractsOnline>().monthKey.Get(), "2027-01");
  ASSERT_EQ(rankings.ServerGetSeasonResults(december).size(), 1);
  EXPECT_EQ(rankings.ServerGetSeasonResults(december)[0].score, score);
  Fight(10);
  EXPECT_LE(SeasonScore(), 110);
}

INSTANTIATE_TEST_SUITE_P(, WrongForAnHour,
                         testing::Values("2026-12-15 12:00", "2026-12-16 12:00", "2026-12-17 12:00",
                                         "2026-12-22 12:00", "2027-01-02 12:00", "2027-12-14 12:00",
                                         "2026-12-14 08:30", "2026-12-13 12:00", "2026-12-12 08:30",
                                         "2026-12-12 12:00", "2025-12-14 12:00"));

TEST_F(WrongClock, ASeasonKeepsItsPointsWhenTheClockShowsTheLastOne) {
  program.scene.Add("Rankings").Add<RankingManagerOnline>();
  Run(1);
  Fight(500);
  GoTo("2027-01-22 12:00");
  Fight(700);
  GoTo("2026-12-23 12:00");
  Fight(10);
  GoTo("2027-01-22 12:10");
  Fight(20);
  EXPECT_EQ(SeasonScore(), 720);
  GoTo("2027-02-01 12:00");
  const auto& january =
      RankingManagerOnline::Instance()->ServerGetSeasonResults(SeasonLeague::Parse("2027-01"));
  ASSERT_EQ(january.size(), 1);
  EXPECT_EQ(january[0].score, 720);
}

// Twice in a row, and the captain signs in again meanwhile.
TEST_F(WrongClock, EachPeriodGoesOnWhereItWasLeftWheneverTheClockShowsIt) {
  GoTo("2026-12-15 12:00");
  PlayerWeeklyContractsOnline::ServerForward(*ship, "glitter_pickup", 100);
  const char* const wrong[] = {"2027-01-05 12:00", "2027-02-09 12:00"};
  for (const char* moment : wrong) {
    GoTo(moment);
    SignIn();
    EXPECT_EQ(ClaimTheWeeksGlitter(), "ok");
  }
  GoTo("2026-12-15 12:10");
  EXPECT_EQ(Of<PlayerWeeklyContractsOnline>().Count("week_glitter"), 100);
  EXPECT_EQ(Of<PlayerWeeklyContractsOnline>().Count("month_glitter"), 100);
  EXPECT_EQ(Of<PlayerLoginBonusOnline>().monthLogins, 2);
  GoTo("2026-12-16 12:00");
  EXPECT_EQ(Of<PlayerLoginBonusOnline>().monthLogins, 3) << "the third gift of December";
  for (const char* moment : wrong) {
    GoTo(moment);
    EXPECT_EQ(ClaimTheWeeksGlitter(), "already_claimed") << moment;
  }
  GoTo("2027-02-15 12:00");
  EXPECT_EQ(ClaimTheWeeksGlitter(), "ok");
}

}  // namespace
