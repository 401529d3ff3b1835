#include <numeric>

#include "common/content/Catalogues.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Clock.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/islands/IslandManager.h"
#include "game/loadtest/scenarios/GuildsTower.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/social/PlayerGuildOnline.h"

namespace {

struct Damage {
  int32_t hits = 0, hp = 0;
};

// Counts each frame in which the tower lost something.
Routine Watch(Scenario&, const GuildsTower& guild, double seconds, Damage& damage) {
  damage = {};
  int32_t last = guild.Hp();
  for (const double end = Clock::Current().RealTime() + seconds; Clock::Current().RealTime() < end;) {
    co_await NextFrame{};
    if (!guild.tower()) co_return;
    if (const int32_t lost = last - guild.Hp(); lost > 0) damage = {damage.hits + 1, damage.hp + lost};
    last = guild.Hp();
  }
}

const std::string& StrongestCannon() {
  const auto strength = [](const CannonDefinition& cannon) {
    return cannon.nonHollowAmmoDamageBonus + cannon.hollowAmmoDamageBonus;
  };
  return std::max_element(Content().cannons.begin(), Content().cannons.end(),
                          [&](auto& a, auto& b) { return strength(a) < strength(b); })
      ->cannonId;
}

void ArmAttacker(Scenario& scenario) {
  const std::string& cannon = StrongestCannon();
  scenario.Harden(kAttacker, 50'000'000);
  auto& cannons = scenario.Of<PlayerCannonInventoryOnline>(kAttacker);
  cannons.ServerAddCannonToDepot(cannon, 40);
  scenario.Arm(kAttacker);
  const auto* ammo = scenario.Of<PlayerAmmoInventoryOnline>(kAttacker).GetSelectedAmmo();
  scenario.Row("setup_attacker", "cannon={} equipped={} ammo={}", cannon, cannons.TotalEquipped(),
               ammo ? ammo->ammoId : "-");
}

}  // namespace

Routine PlayTowerRepair(Scenario& scenario) {
  co_await scenario.BotsJoin(2, 6);
  scenario.Of<PlayerWalletOnline>(kLeader).ServerAddGold(500'000);
  GuildsTower guild(scenario);
  co_await GuildsTower::Found(scenario, guild, "RepairTest", 'R');
  const auto& other = scenario.Of<PlayerGuildOnline>(kAttacker);
  scenario.Row("setup_guild", "guildId={} bank={} B_guild={} B_loaded={}", guild.guild(), guild.Bank(),
               other.guildId, other.guildDataLoaded);
  IslandTowerIdentity& tower = *guild.tower();
  scenario.Row("setup_island", "island={} map={} owner={} towers={} test_tower_slot={} hp={}/{}",
               guild.island(), tower.Sibling<MapLocationOnline>()->MapCode(),
               IslandManager::Instance()->GetOwnerGuildId(guild.island()),
               IslandManager::Instance()->SpawnedTowers(guild.island()).size(), guild.slot(), guild.Hp(),
               tower.maxHp);
  guild.Send(kAttacker, {4, -3});
  ArmAttacker(scenario);
  co_await RealSeconds{3};

  auto& guns = scenario.Of<PlayerCombatOnline>(kAttacker);
  tower.ServerTakeDamage(tower.currentHp * int64_t{6} / 10, &guns.identity());
  co_await RealSeconds{0.5};
  scenario.Row("1_damaged", "tower_hp={} saved_slot_hp={} repair_cost={}", guild.Hp(), guild.Slot().currentHp,
               guild.Slot().repairGoldCost);
  int32_t hp = guild.Hp();
  int64_t bank = guild.Bank();
  guild.PressRepair();
  co_await RealSeconds{1};
  scenario.Row("2_repair_no_attack", "tower_hp {}->{} (+{}) saved_slot_hp={} bank_spent={}", hp, guild.Hp(),
               guild.Hp() - hp, guild.Slot().currentHp, bank - guild.Bank());

  Damage damage;
  const auto pending = [&] { return guild.tower() ? guild.tower()->pendingDamage.Get() : -1; };
  if (guild.tower()) guns.CmdStartAutoAttack(NetworkRef::To(*guild.tower()));
  co_await Watch(scenario, guild, 6, damage);
  scenario.Row("3_under_attack_6s", "hits={} damage={} tower_hp={} pending={} attacking={}", damage.hits,
               damage.hp, guild.Hp(), pending(), guns.autoAttacking);
  for (int pass = 1; pass <= 5 && guild.tower(); ++pass) {
    hp = guild.Hp();
    bank = guild.Bank();
    guild.PressRepair();
    const int32_t after = guild.Hp();
    const int64_t spent = bank - guild.Bank();
    co_await Watch(scenario, guild, 1.5, damage);
    scenario.Row(fmt::format("4_repair_during_attack_{}", pass),
                 "hp_before={} right_after_repair={} (+{}) bank_spent={} then hits={} dmg={} hp_now={} "
                 "saved_slot_hp={} expected_now={}",
                 hp, after, after - hp, spent, damage.hits, damage.hp, guild.Hp(), guild.Slot().currentHp,
                 after - damage.hp);
  }
  guns.ServerForceStopAttack();
  co_await RealSeconds{3};
  scenario.Row("5_after", "tower_hp={} saved_slot_hp={} pending={}", guild.Hp(), guild.Slot().currentHp,
               pending());
  guild.Disband();
  scenario.Done();
}
