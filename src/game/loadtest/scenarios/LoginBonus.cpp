#include "common/saving/PlayerSaveUtility.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/progression/CaptainsDay.h"
#include "game/progression/PlayerLoginBonusOnline.h"

// The bot opens the chest of the tenth login (probes/LoginBonus.cpp).
Routine PlayLoginBonus(Scenario& scenario) {
  using namespace std::chrono;
  const int32_t account = scenario.Account(0);
  const auto playIn = [account](year_month_day date) { CaptainsDay::PlayIn(sys_days(date), account); };
  // Whatever an earlier run has left.
  for (const char* text : {"LoginBonus_LastDay", "LoginBonus_LastMonths"})
    PlayerSaveUtility::SaveString(account, text, "");
  for (const char* count : {"LoginBonus_MonthLogins", "LoginBonus_Total", "LoginBonus_StagesClaimed"})
    PlayerSaveUtility::SaveInt(account, count, 0);
  PlayerSaveUtility::Flush(account);
  playIn(October / 1 / 2026);
  co_await scenario.BotsJoin(1, 8);
  auto& logins = scenario.Of<PlayerLoginBonusOnline>(0);
  const auto count = [&](std::string_view key, std::string_view expected) {
    scenario.Row(key, "month={} logins={} total={} claimable={} (expect {})", logins.monthKey,
                 logins.monthLogins, logins.totalLogins, logins.ClaimableStages(), expected);
  };
  count("day1", "1 login");
  for (int day = 2; day <= 31; ++day) {
    playIn(October / day / 2026);
    logins.ServerProcessLogin();
    co_await RealSeconds{0.5};
    if (day != 10) continue;
    count("day10", "10 logins and a chest");
    for (int i = 0; i < 180 && logins.stagesClaimed == 0; ++i) co_await RealSeconds{0.5};
    scenario.Row("day10_chest", "claimed={} (expect 1, by the bot)", logins.stagesClaimed);
  }
  count("day31", "31 logins and two chests");
  const std::string first(logins.ServerClaimStage()), second(logins.ServerClaimStage()),
      third(logins.ServerClaimStage());
  scenario.Row("day31_chests", "{} {} {} (expect ok ok and a refusal)", first, second, third);
  co_await RealSeconds{10};  // the bot looks at the calendar
  playIn(November / 1 / 2026);
  logins.ServerProcessLogin();
  count("november", "1 login, 32 in all");
  co_await RealSeconds{5};
  scenario.Done();
}
