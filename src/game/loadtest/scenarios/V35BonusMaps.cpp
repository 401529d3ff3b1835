/*
 * Plays runs of the first bonus map with bot A and writes a row after each step, so that the
 * item's count, the wave and the day's runs can be read from the rows. Both routines work on the
 * same bot and build on WinRun, which ends a run by sinking the ships around it, and GoHome, which
 * takes the ship off the map. The waits between the steps matter, since a row shows the state only
 * as it is when the row is written.
 */
#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogues.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/loadtest/scenarios/V35.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/staff/AdminSystem.h"

namespace {

constexpr const char* kItem = "bonus_map_green";

// Looked up anew for each call, so that no reference is held across a co_await.
PlayerBonusMapOnline& Maps(Scenario& scenario, int32_t bot = kA) {
  return scenario.Of<PlayerBonusMapOnline>(bot);
}
int32_t Items(Scenario& scenario) {
  return scenario.Of<PlayerItemInventoryOnline>(kA).GetItemAmount(kItem);
}

// Sinks what comes until the run is won.
Routine WinRun(Scenario& scenario) {
  // Gives up after 300 real seconds, so a run that can't be won doesn't hold up the scenario. When
  // the bot is in no run the loop ends at once, which lets OneRun call this after a refusal too.
  for (const double end = Clock::Current().RealTime() + 300;
       Maps(scenario).IsInRun() && Clock::Current().RealTime() < end;) {
    const auto& here = scenario.Of<MapLocationOnline>(kA);
    for (auto* npc : Scene::Current().All<NpcIdentityOnline>()) {
      // Damage equal to the hit points left, with no attacker named, and only for NPCs on the
      // bot's own map.
      if (here.IsSameMap(npc->Sibling<MapLocationOnline>())) npc->ServerTakeDamage(npc->currentHp, nullptr);
    }
    co_await RealSeconds{0.5};
  }
}

Routine GoHome(Scenario& scenario) {
  scenario.Teleport(kA, 1, 1, Scenario::MiddleOf(1, 1));
  co_await RealSeconds{2.5};
}

// Tries one entry and plays it to its end if it is let in. An empty refusal means that the entry
// is allowed; otherwise ServerEnter is skipped and the row shows the reason.
Routine OneRun(Scenario& scenario, std::string key) {
  scenario.Of<PlayerItemInventoryOnline>(kA).ServerAddItem(kItem, 1);
  const std::string refusal = Maps(scenario).ServerCanEnter(0);
  const int32_t limit = Maps(scenario).dailyLimit;  // staff may change it during the run
  if (refusal.empty()) Maps(scenario).ServerEnter(0);
  co_await RealSeconds{1.5};
  // Read before WinRun, because after a won run IsInRun no longer tells whether the entry worked.
  const bool hasEntered = Maps(scenario).IsInRun();
  co_await WinRun(scenario);
  scenario.Row(key, "entered={} refused={} runs_today={} limit={}", hasEntered,
               refusal.empty() ? "-" : refusal, Maps(scenario).StateOf(0).runsToday, limit);
  co_await GoHome(scenario);
}

// Looks every quarter of a second, so 90 seconds mean at most 360 looks. It returns in the same
// way when the time runs out; the caller's next row shows which limit was reached.
Routine WaitForLimit(Scenario& scenario, int32_t limit, double most) {
  for (double waited = 0; waited < most && Maps(scenario).dailyLimit != limit; waited += 0.25)
    co_await RealSeconds{0.25};
}

}  // namespace

Routine TryBonusMapItem(Scenario& scenario) {
  co_await GoHome(scenario);
  scenario.Of<PlayerItemInventoryOnline>(kA).ServerAddItem(kItem, 2);
  // Counted after the two are added, so that items the account had before don't matter to the
  // comparisons.
  const int32_t start = Items(scenario);
  const auto isInRun = [&] { return Maps(scenario).IsInRun(); };
  const auto pausedWave = [&] { return Maps(scenario).StateOf(0).pausedWave; };
  Maps(scenario).ServerEnter(0);
  co_await RealSeconds{2};
  scenario.Row("5a_enter", "maps {} -> {} inRun={} wave={} (fixed: unchanged; old: -1)", start,
               Items(scenario), isInRun(), pausedWave());
  // Leaves in the middle of the run, without WinRun, so that the next row shows a paused run and
  // the entry after it a resumed one.
  co_await GoHome(scenario);
  const int32_t left = Items(scenario);
  scenario.Row("5b_left_midway", "maps={} inRun={} pausedWave={}", left, isInRun(), pausedWave());
  Maps(scenario).ServerEnter(0);
  co_await RealSeconds{2};
  const int32_t again = Items(scenario);
  scenario.Row("5c_reenter", "maps {} -> {} inRun={} (expect unchanged)", left, again, isInRun());
  co_await WinRun(scenario);
  scenario.Row("5d_completed", "maps {} -> {} pausedWave={} (fixed: -1 now; old: no change)", again,
               Items(scenario), pausedWave());
  // Outlasts the return that follows a finished run, with two seconds to spare, before the final
  // count.
  co_await RealSeconds{Content().bonusMaps->returnAfterCompleteSeconds + 2.0};
  scenario.Row("5e_total", "maps start={} end={} (one finished map = -1 in both builds)", start,
               Items(scenario));
}

// The first bot sets the limits, as an administrator with the staff's panel.
Routine TryDailyRuns(Scenario& scenario) {
  PlayerBonusMapOnline::ServerSetDailyLimit(Content().bonusMaps->dailyRunLimit);
  // A copy: the change to runsToday takes effect only when the whole state is written back to
  // maps[0] below.
  PlayerBonusMapOnline::MapState state = Maps(scenario).StateOf(0);
  scenario.Row("8_start", "runs_today_before_reset={} (step 5 finished one) -> reset to 0 for this test",
               state.runsToday);
  state.runsToday = 0;
  Maps(scenario).maps[0] = state;
  for (int run = 1; run <= 3; ++run) co_await OneRun(scenario, fmt::format("8_run_{} (expect entered)", run));
  co_await OneRun(scenario, "8_run_4 (expect refused BONUSMAP_DAILY_LIMIT)");
  AdminSystem::ServerSetStaffRole(scenario.Account(kA), StaffRole::Admin);
  scenario.Row("8_admin", "bot A is admin (client will set 0 via the panel row)");
  // The limit is changed from the bot's client while this waits, so the role must be given before.
  co_await WaitForLimit(scenario, 0, 90);
  // The -1 stands for a preference that was not saved. The second bot's value shows whether the
  // new limit reaches other players.
  scenario.Row("8_set_unlimited", "limit={} saved_pref={} B_sees={}", Maps(scenario).dailyLimit,
               Program::Current().preferences.GetInt("BonusMap_DailyRunLimit", -1),
               Maps(scenario, kB).dailyLimit);
  co_await OneRun(scenario, "8_run_5_unlimited (expect entered)");
  co_await WaitForLimit(scenario, 3, 60);
  scenario.Row("8_set_back_3", "limit={}", Maps(scenario).dailyLimit);
  co_await OneRun(scenario, "8_run_6 (expect refused again: 5 done today)");
  // Takes the role back however the waits above ended, so that the account doesn't stay an
  // administrator.
  AdminSystem::ServerSetStaffRole(scenario.Account(kA), StaffRole::Player);
}
