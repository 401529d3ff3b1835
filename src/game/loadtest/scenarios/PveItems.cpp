#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/saving/ServerAuditLog.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerSlowEffectOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/NpcPatrolController.h"
#include "game/progression/PlayerRankingStatsOnline.h"

namespace {

Routine Meet(Scenario& scenario, int32_t mapNumber, int32_t mapLayer) {
  const Vec2 middle = Scenario::MiddleOf(mapNumber, mapLayer);
  scenario.Teleport(kA, mapNumber, mapLayer, middle);
  scenario.Teleport(kB, mapNumber, mapLayer, middle + Vec2{2, 0});
  co_await RealSeconds{3};
}

Routine Throw(Scenario& scenario, std::string_view label, std::string item, Ref<Combatant> target) {
  auto& items = scenario.Of<PlayerItemInventoryOnline>(kA);
  items.nextUseTimes.Clear();
  auto* slow = target->Sibling<PlayerSlowEffectOnline>();
  if (slow) slow->ServerClearSlow();
  if (slow) scenario.ClearMapAround(kB);
  const int32_t hp = target->currentHp, owned = items.GetItemAmount(item);
  items.CmdUseProjectileItem(item, NetworkRef::To(*target));
  co_await RealSeconds{2.5};
  const auto& location = scenario.Of<MapLocationOnline>(kA);
  scenario.Row(label, "map={} pvp={} target_hp_lost={} target_slowed={} item_used={}", location.MapCode(),
               MapRulesOnline::IsPvpMap(location.mapNumber, location.mapLayer),
               hp - (target ? target->currentHp.Get() : 0),
               target && slow ? RowText::Of(slow->isSlowed.Get()) : "n/a", owned - items.GetItemAmount(item));
}

Routine ThrowAtNpc(Scenario& scenario) {
  const Ref<NpcIdentityOnline> npc = scenario.FindNpc(kA, "");
  npc->Sibling<NpcPatrolController>()->ServerPausePatrol(60);
  scenario.Teleport(kA, 1, 1, npc->object().position().Flat() + Vec2{2, 0});
  co_await RealSeconds{2};
  if (npc) co_await Throw(scenario, "3_pve_hellfire_on_npc", "hell_fire", npc);
}

std::string NewestPayLine(int32_t account) {
  for (const auto& event : ServerAuditLog::Current().ForAccount(account, 30)) {
    if (event.kind == "money.bp" || event.kind == "combat.bp_blocked") return event.message;
  }
  return {};
}

Routine SinkC(Scenario& scenario, std::string_view label, int32_t killer, Vec2 placeOfC) {
  auto& guns = scenario.Of<PlayerCombatOnline>(killer);
  auto& ranking = scenario.Of<PlayerRankingStatsOnline>(killer);
  auto& victim = scenario.Of<PlayerStatsOnline>(kC);
  const int64_t before = ranking.battlePoint;
  scenario.ClearMapAround(kB);
  victim.currentHp = 1;
  guns.CmdStartAutoAttack(NetworkRef::To(victim));
  for (int i = 0; i < 100 && !victim.isDead; ++i) co_await RealSeconds{0.25};
  co_await RealSeconds{1};
  scenario.Row(label, "sunk={} bp_gained={} log='{}' dist={:.1f} killer_dead={}", victim.isDead,
               ranking.battlePoint - before, NewestPayLine(scenario.Account(killer)),
               Distance(guns.object().position().Flat(), victim.object().position().Flat()),
               scenario.Of<PlayerStatsOnline>(killer).isDead);
  guns.ServerForceStopAttack();
  victim.ServerRespawnRandom();
  co_await RealSeconds{1};
  scenario.Teleport(kC, 3, 1, placeOfC);
  co_await RealSeconds{2};
}

}  // namespace

Routine PlayPveItems(Scenario& scenario) {
  co_await scenario.BotsJoin(3, 6);
  for (const char* item : {"hell_fire", "riders_fire"})
    scenario.Of<PlayerItemInventoryOnline>(kA).ServerAddItem(item, 10);
  scenario.Harden(kB, 2'000'000);
  const Ref<Combatant> b = scenario.Of<PlayerStatsOnline>(kB);
  co_await Meet(scenario, 1, 1);
  co_await Throw(scenario, "1_pve_hellfire_on_player", "hell_fire", b);
  co_await Throw(scenario, "2_pve_ridersfire_on_player", "riders_fire", b);
  co_await ThrowAtNpc(scenario);
  co_await Meet(scenario, 3, 1);
  co_await Throw(scenario, "4_pvp_hellfire_on_player", "hell_fire", b);
  co_await Throw(scenario, "5_pvp_ridersfire_on_player", "riders_fire", b);

  const Vec2 middle = Scenario::MiddleOf(3, 1);
  for (const auto& [bot, aside] : {std::pair(kA, -2.5f), {kB, 0.0f}, {kC, 2.5f}}) {
    scenario.Arm(bot);
    scenario.Teleport(bot, 3, 1, middle + Vec2{aside, 0});
    scenario.Harden(bot, 2'000'000);
  }
  scenario.Of<PlayerSlowEffectOnline>(kB).ServerClearSlow();
  co_await RealSeconds{3};
  const Vec2 placeOfC = middle + Vec2{2.5f, 0};
  co_await SinkC(scenario, "6_same_ip_B_sinks_C", kB, placeOfC);
  co_await SinkC(scenario, "7_other_ip_A_sinks_C", kA, placeOfC);
  scenario.Done();
}
