#include "common/content/WeeklyContractDefinition.h"
#include "game/progression/PlayerWeeklyContractsOnline.h"
#include "progression/CaptainAtWork.h"

namespace {

class Contracts : public CaptainAtWork {
 protected:
  PlayerWeeklyContractsOnline& contracts() { return Of<PlayerWeeklyContractsOnline>(); }
  std::string_view Claim(const std::string& id) {
    return contracts().ServerClaim(contracts().PeriodKey(*Content().contracts.Find(id)), id);
  }
};

TEST_F(Contracts, CanAllBeDoneAndEachPaysOnce) {
  Of<PlayerLevelOnline>().ServerAdminSetMaxLevel();
  for (const WeeklyContract& contract : Content().contracts) {
    while (contracts().Count(contract.id) < contract.count) {
      const int32_t before = contracts().Count(contract.id);
      EXPECT_EQ(Claim(contract.id), "not_complete");
      Do(contract.eventKey);
      ASSERT_GT(contracts().Count(contract.id), before)
          << contract.id << " does not count " << contract.eventKey;
    }
    const int64_t gold = Gold();
    EXPECT_EQ(Claim(contract.id), "ok") << contract.id;
    EXPECT_EQ(Claim(contract.id), "already_claimed");
    EXPECT_EQ(Gold(), gold + contract.gold);
  }
}

TEST_F(Contracts, WeekAndMonthEndEachForItself) {
  const auto work = [this](int times) {
    for (; times > 0; --times) Do("glitter_pickup");
  };
  const auto counts = [this] {
    return std::pair{contracts().Count("week_glitter"), contracts().Count("month_glitter")};
  };
  SetClock("2026-12-21 08:59");  // the last minute of the week
  work(300);
  const std::string week = contracts().weekKey;
  EXPECT_EQ(week, "2026-12-14");
  SetClock("2026-12-21 09:00");
  EXPECT_EQ(contracts().ServerClaim(week, "week_glitter"), "period_changed");
  EXPECT_EQ(counts(), std::pair(0, 300));
  work(3);
  SignIn();
  EXPECT_EQ(counts(), std::pair(3, 303));

  SetClock("2027-01-01 09:00");  // a Friday
  Run(31);
  EXPECT_EQ(counts(), std::pair(0, 0));  // the week of the 28th had begun meanwhile
  work(2);
  SetClock("2026-12-30 12:00");
  Run(31);
  EXPECT_EQ(counts(), std::pair(2, 303)) << "December is not over";
}

TEST_F(Contracts, LostWorkOfAMonthIsGivenBackOnce) {
  std::filesystem::create_directories(folder.path() / "live");
  WriteFile(folder.path() / "live" / "season_restore_2026-12.txt",
            "7 glitter_pickup 40\n8 glitter_pickup 500\n7  glitter_pickup 9\n7 glitter_pickup 2\n");
  ship->Get<PlayerIdentityOnline>()->playerId = 0;  // writes nothing any more
  const std::string underAWrongClock = R"({"version":1,"week":"2026-12-14","month":"2027-12","entries":[]})";
  PlayerSaveUtility::SaveString(7, "WeeklyContracts_v1", underAWrongClock);
  for (int voyage = 0; voyage < 2; ++voyage) {
    SignIn();
    Run(10);
  }
  EXPECT_EQ(contracts().Count("month_glitter"), 42);
  EXPECT_EQ(contracts().Count("week_glitter"), 0);
}

TEST_F(Contracts, LostWorkComesBackWholeHoweverSlowlyItsFileIsWritten) {
  const Path file = folder.path() / "live" / "season_restore_2026-12.txt";
  std::filesystem::create_directories(file.parent_path());
  WriteFile(file, "8 glitter_pickup 500\n");
  SignIn();
  WriteFile(file, "8 glitter_pickup 500\n7 glitter_pickup 4");
  SignIn();
  WriteFile(file, "8 glitter_pickup 500\n7 glitter_pickup 42\n");
  Run(20);
  EXPECT_EQ(contracts().Count("month_glitter"), 42);
}

TEST_F(Contracts, LostWorkComesBackToNobodyElseAndInNoOtherMonth) {
  const Path file = folder.path() / "live" / "season_restore_2026-12.txt";
  std::filesystem::create_directories(file.parent_path());
  WriteFile(file, "7 glitter_pickup 42\n");
  const std::pair<const char*, std::function<void()>> meanwhile[] = {
      {"another captain has the ship", [this] { Of<PlayerIdentityOnline>().playerId = 8; }},
      {"the month has ended", [this] { SetClock("2027-01-01 09:00"); }}};
  for (const auto& [what, happens] : meanwhile) {
    SignIn();
    happens();
    Run(20);
    EXPECT_EQ(contracts().Count("month_glitter"), 0) << what;
  }
}

TEST_F(Contracts, AnUnreadableRestoreFileKeepsNobodyAshore) {
  std::filesystem::create_directories(folder.path() / "live" / "season_restore_2026-12.txt");
  SignIn();
  Do("glitter_pickup");
  EXPECT_EQ(contracts().Count("month_glitter"), 1);
}

TEST_F(Contracts, WhatCannotBeReadIsLeftAlone) {
  const std::string damaged = R"({"version":2,"week":"2026-12-14","entries":[]})";
  ship->Get<PlayerIdentityOnline>()->playerId = 0;  // writes nothing any more
  PlayerSaveUtility::SaveString(7, "WeeklyContracts_v1", damaged);
  SignIn();
  Do("glitter_pickup");
  EXPECT_EQ(Claim("week_glitter"), "not_ready");
  ship->Destroy();
  ship = nullptr;
  Run(1);
  EXPECT_EQ(PlayerSaveUtility::LoadString(7, "WeeklyContracts_v1"), damaged);
}

}  // namespace
