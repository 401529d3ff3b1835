#include "game/loadtest/scenarios/V35.h"

#include "base/AtomicFileUtility.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/WorldBlocker.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/npc/NpcCombatController.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"

namespace {

void SetGodMode(Scenario& scenario, bool isOn) {
  for (const int32_t bot : {kA, kB}) scenario.Of<PlayerStatsOnline>(bot).adminGodMode = isOn;
}

// With torn sails a ship is slower.
Routine DamageSails(Scenario& scenario) {
  const Ref<NpcIdentityOnline> npc = scenario.FindNpc(kA, "");
  const auto* ship = npc->Sibling<ShipMovement>();
  const float before = ship->GetMoveSpeed();
  npc->ServerTakeDamage(npc->currentHp - ToWhole<int32_t>(0.35 * npc->maxHp), nullptr);
  co_await RealSeconds{0.3};
  if (!npc) co_return;
  scenario.Row(
      "1_npc_sails",
      "{} hp={}/{} speed {:.3f} -> {:.3f} ratio={:.2f} hpPen={} speedMul={} (fixed: 0.50, broken: 1.00)",
      npc->npcName, npc->currentHp, npc->maxHp, before, ship->GetMoveSpeed(), ship->GetMoveSpeed() / before,
      ship->hpPenaltyMultiplier, ship->speedMultiplier);
}

// A volley costs the target its HP when it leaves, and not once more when it lands.
Routine WatchVolleys(Scenario& scenario) {
  NpcIdentityOnline& npc = scenario.FindNpc(kA, "");
  const auto& place = *npc.Sibling<MapLocationOnline>();
  for (const int32_t bot : {kA, kB}) scenario.Arm(bot);
  for (Synced<int32_t>* hp : {&npc.maxHp, &npc.currentHp}) *hp = 50'000'000;
  npc.Sibling<ShipMovement>()->StopNow();
  npc.Sibling<NpcCombatController>()->SetEnabled(false);
  scenario.Teleport(kA, place.mapNumber, place.mapLayer, npc.object().position().Flat() + Vec2{2.2f, 0.4f});
  auto& guns = scenario.Of<PlayerCombatOnline>(kA);
  const float critical = std::exchange(guns.critChance, 0.5f);
  co_await RealSeconds{2};
  scenario.Row("3_attack_start", "{} cannons={} dist={:.1f}", npc.npcName,
               scenario.Of<PlayerCannonInventoryOnline>(kA).TotalEquipped(),
               Distance(npc.object().position().Flat(), scenario.Ship(kA).position().Flat()));
  const Ref<NpcIdentityOnline> target = npc;
  guns.CmdStartAutoAttack(NetworkRef::To(npc));
  int shots = 0, landings = 0, fellAgain = 0, rose = 0;
  int32_t hp = npc.currentHp, pending = npc.pendingDamage;
  const double start = Clock::Current().RealTime();
  while (Clock::Current().RealTime() < start + 22) {
    co_await NextFrame{};
    if (!target) break;
    const int32_t hpNow = target->currentHp, pendingNow = target->pendingDamage;
    const int32_t change = (hpNow - pendingNow) - (hp - pending);
    if (hpNow < hp) {
      ++landings;
      fellAgain += change < 0;
      rose += change > 0;
    } else if (pendingNow > pending) {
      ++shots;
    }
    if (hpNow != hp || pendingNow != pending)
      scenario.Row("3_frame", "{:.3f} cur={} pend={} eff={}", Clock::Current().RealTime() - start, hpNow,
                   pendingNow, hpNow - pendingNow);
    hp = hpNow;
    pending = pendingNow;
  }
  guns.ServerForceStopAttack();
  guns.critChance = critical;
  if (target) target->Sibling<NpcCombatController>()->SetEnabled(true);
  co_await RealSeconds{2};
  scenario.Row(
      "3_double_drop",
      "shots={} landings={} eff_changed_again_at_landing={} eff_went_back_up_at_landing={} (fixed: 0 and 0)",
      shots, landings, fellAgain, rose);
}

// Who fires first wins: a ship that will have sunk fires no more.
Routine Duel(Scenario& scenario, double delay, int32_t hp) {
  auto &a = scenario.Of<PlayerStatsOnline>(kA), &b = scenario.Of<PlayerStatsOnline>(kB);
  auto &gunsOfA = scenario.Of<PlayerCombatOnline>(kA), &gunsOfB = scenario.Of<PlayerCombatOnline>(kB);
  const Vec2 middle = Scenario::MiddleOf(3, 1);
  scenario.Teleport(kA, 3, 1, middle);
  scenario.Teleport(kB, 3, 1, middle + Vec2{2.5f, 0});
  co_await RealSeconds{12};  // all cannons are loaded
  scenario.ClearMapAround(kA);
  SetGodMode(scenario, false);
  for (PlayerStatsOnline* ship : {&a, &b}) ship->currentHp = hp;
  gunsOfA.CmdStartAutoAttack(NetworkRef::To(b));
  if (delay > 0) co_await RealSeconds{delay};
  gunsOfB.CmdStartAutoAttack(NetworkRef::To(a));
  for (int i = 0; i < 400 && !a.isDead && !b.isDead; ++i) co_await RealSeconds{0.1};
  co_await RealSeconds{gunsOfA.projectileFlyDuration + 2.0};
  scenario.Row(fmt::format("4_pvp_delay_{:.1f}", delay),
               "A_fired_first A_sunk={} B_sunk={} (fixed: A_sunk=False B_sunk=True)", a.isDead, b.isDead);
  for (PlayerCombatOnline* guns : {&gunsOfA, &gunsOfB}) guns->ServerForceStopAttack();
  SetGodMode(scenario, true);
  for (PlayerStatsOnline* ship : {&a, &b}) {
    if (ship->isDead) ship->ServerRespawnRandom();
  }
  co_await RealSeconds{1};
}

// As the next start of the server would find it.
int64_t SavedValue(int32_t account, std::string_view category) {
  Program::Current().files.FlushPendingWrites(10s);
  const std::string text = ReadFile(PlayerSaveUtility::FilePath(account)).value_or("");
  for (const std::string_view line : Split(text, '\n')) {
    const auto fields = Split(line, '\t');
    if (fields.size() > 1 && fields[0] == category) return ParseInt64(fields[1]).value_or(-1);
  }
  return -1;
}

// The bot uses one of the two items.
Routine Scout(Scenario& scenario) {
  constexpr const char* kItem = "scouts_knowledge";
  auto& items = scenario.Of<PlayerItemInventoryOnline>(kA);
  const bool isGiven = items.ServerAddItem(kItem, 2);
  scenario.Row("6_scout_given", "{} amount={}", isGiven, items.GetItemAmount(kItem));
  const auto secondsLeft = [&items] { return items.scoutEndTime - Clock::Current().NetworkTime(); };
  for (int i = 0; i < 80 && secondsLeft() < 0; ++i) co_await RealSeconds{0.25};
  co_await RealSeconds{0.6};  // an account is written twice a second at most
  scenario.Row("6_scout_used", "seconds_left={:.0f} amount={} disk_end_set={} (expect ~180, 1 left)",
               secondsLeft(), items.GetItemAmount(kItem),
               SavedValue(scenario.Account(kA), "ScoutKnowledgeEnd") > 0);
  co_await RealSeconds{10};
  items.scoutEndTime = Clock::Current().NetworkTime() + 3;
  co_await RealSeconds{8};
}

Routine LeaveWithBattlePoints(Scenario& scenario) {
  constexpr const char *kPoints = "RankBattle", *kDamage = "RankNpcDamage";
  const int32_t account = scenario.Account(kA);
  auto& ranking = scenario.Of<PlayerRankingStatsOnline>(kA);
  const int64_t pointsBefore = SavedValue(account, kPoints), damageBefore = SavedValue(account, kDamage);
  const int64_t gained = ranking.ServerAddBattlePoint(100);
  ranking.npcDamageTotal = ranking.npcDamageTotal + 12'345;
  co_await RealSeconds{0.5};
  scenario.Row("7a_bp_gain", "gained={} memory={} disk {} -> {} (fixed: saved at once; old: unchanged)",
               gained, ranking.battlePoint, pointsBefore, SavedValue(account, kPoints));
  const int64_t points = ranking.battlePoint, damage = ranking.npcDamageTotal;
  scenario.MayLeave(kA);
  scenario.Of<PlayerOfflineKeeper>(kA).CmdRequestImmediateDestroy();
  co_await RealSeconds{1.5};
  const int64_t savedPoints = SavedValue(account, kPoints), savedDamage = SavedValue(account, kDamage);
  scenario.Row("7b_after_logout", "memory bp={} disk bp={} | memory npcDmg={} disk npcDmg {} -> {} => {}",
               points, savedPoints, damage, damageBefore, savedDamage,
               savedPoints == points && savedDamage == damage ? "SAVED" : "LOST");
}

}  // namespace

Routine PlayV35(Scenario& scenario) {
  co_await scenario.BotsJoin(2, 10);
  scenario.Row("build", "v35");
  SetGodMode(scenario, true);
  const Rect map = MapGridLayout::Instance()->GetMapBounds(1, 1);
  const Vec2 corner = WorldBlocker::GetNearestWater(map.min + Vec2{1.6f, 1.6f});
  scenario.Row("0_corner", "teleport={} pos={} bounds={}..{}", scenario.Teleport(kA, 1, 1, corner), corner,
               map.min, map.max);
  co_await RealSeconds{16};
  co_await DamageSails(scenario);
  co_await SurveyRoutes(scenario);
  co_await WatchVolleys(scenario);
  const int32_t hp = ParseInt(Program::Current().commandLine.Value("-pvphp").value_or("")).value_or(50);
  for (const double delay : {0.0, 0.3, 0.8}) co_await Duel(scenario, delay, hp);
  co_await TryBonusMapItem(scenario);
  co_await Scout(scenario);
  co_await TryDailyRuns(scenario);
  co_await LeaveWithBattlePoints(scenario);
  scenario.Done();
}
