#include "common/GameCalendar.h"
#include "common/content/Catalogues.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/progression/CaptainsDay.h"
#include "game/progression/PlayerDailyMissionsOnline.h"

namespace {

// From that day on the first one that asks for hits, sunk ships and monsters.
UtcTime FindDay(UtcTime day) {
  for (int tries = 0; tries < 3000; ++tries, day += std::chrono::days(1)) {
    const auto missions = ContentOf<DailyMissionDefinition>().PickForDay(GameCalendar::DayKey(day));
    const auto asksFor = [&](std::string_view key) {
      return std::ranges::any_of(missions, [key](auto* mission) { return mission->requirementKey == key; });
    };
    if (asksFor("hit_npc") && asksFor("sink_npc") && asksFor("kill_monster")) return day;
  }
  throw std::runtime_error("no day has these missions");
}

}  // namespace

// The bot takes one reward and the bonus (probes/DailyMissions.cpp).
Routine PlayDailyMissions(Scenario& scenario) {
  using namespace std::chrono;
  const UtcTime day = FindDay(sys_days(October / 5 / 2026));
  CaptainsDay::PlayIn(day, scenario.Account(0));
  PlayerSaveUtility::SaveString(scenario.Account(0), "DailyMission_Day", "");  // an earlier run's
  PlayerSaveUtility::Flush(scenario.Account(0));
  co_await scenario.BotsJoin(1, 8);
  auto& own = scenario.Of<PlayerDailyMissionsOnline>(0);
  const auto ids = [&] { return fmt::format("{}", fmt::join(own.missionIds.Get(), ";")); };
  const std::string firstDay = ids();
  scenario.Row("1_missions", "day={} ids={}", own.dayKey, firstDay);
  own.ServerAddProgress("hit_npc", 1);
  own.ServerAddProgress("no_such_deed", 1000);
  scenario.Row("2_one_hit", "claimable={} (expect 0)", own.ClaimableCount());
  for (const auto* mission : own.Missions()) own.ServerAddProgress(mission->requirementKey, mission->count);
  scenario.Row("3_all_done", "all={} claimable={} (expect {}: the missions and the bonus)", own.AllComplete(),
               own.ClaimableCount(), own.Missions().size() + 1);

  const auto waitFor = [&own](size_t claimed, bool bonus) {
    return own.claimedIds.Size() >= claimed && (!bonus || own.bonusClaimed);
  };
  for (int i = 0; i < 180 && !waitFor(1, false); ++i) co_await RealSeconds{0.5};
  scenario.Row("4_claimed_by_bot", "{} (expect 1)", own.claimedIds.Size());
  for (const auto* mission : own.Missions()) own.CmdClaim(mission->id);
  scenario.Row("5_all_claimed", "{} claimable={} (expect the bonus alone)", own.claimedIds.Size(),
               own.ClaimableCount());
  for (int i = 0; i < 180 && !waitFor(1, true); ++i) co_await RealSeconds{0.5};
  scenario.Row("6_bonus_by_bot", "{}", own.bonusClaimed);
  scenario.Row("7_saved", "{}", PlayerSaveUtility::LoadString(scenario.Account(0), "DailyMission_Claimed"));
  co_await RealSeconds{10};  // the bot looks at them
  CaptainsDay::PlayIn(day + days(1), scenario.Account(0));
  co_await RealSeconds{3};
  scenario.Row("8_next_day", "claimed={} bonus={} new={} (expect 0, False and other missions)",
               own.claimedIds.Size(), own.bonusClaimed, ids() != firstDay);
  co_await RealSeconds{10};
  scenario.Done();
}
