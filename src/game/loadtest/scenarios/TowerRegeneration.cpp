#include "base/AtomicFileUtility.h"
#include "base/Text.h"
#include "engine/Program.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/islands/IslandManager.h"
#include "game/loadtest/scenarios/GuildsTower.h"
#include "game/loadtest/scenarios/Scenarios.h"

namespace {

constexpr Vec2 kAttacks[] = {
    {4, -3}, {-3, -3}, {3, 3}, {-3, 3}, {0, -4}};  // from where it fires at the tower

std::string Snap(const GuildsTower& guild) {
  const GuildTowerSlotSnapshot slot = guild.Slot();
  return fmt::format("tower_hp={} saved_hp={} repairing={} under_attack={} next_in={}s bank={}", guild.Hp(),
                     slot.currentHp, RowText::Of(slot.isRepairing), RowText::Of(slot.underAttack),
                     slot.repairSecondsToNext, guild.Bank());
}

void SetHp(const GuildsTower& guild, int32_t hp) {
  guild.tower()->currentHp = hp;
  IslandManager::Instance()->ServerUpdateSlotHp(guild.island(), guild.slot(), hp);
}

// As a server that starts would find it.
std::string SavedLine(const GuildsTower& guild) {
  const std::string start = fmt::format("{}\t{}\t", guild.island(), guild.slot());
  const std::string text = ReadFile(Program::Current().dataFolder / IslandFiles::SlotFile).value_or("");
  std::string found;
  for (const std::string_view line : Split(text, '\n')) {
    if (line.starts_with(start)) found = line;
  }
  std::replace(found.begin(), found.end(), '\t', '|');
  return found;
}

Routine HitTower(Scenario& scenario, const GuildsTower& guild) {
  scenario.Harden(kAttacker, 50'000'000);
  scenario.Arm(kAttacker);
  const int32_t before = guild.Hp();
  auto& guns = scenario.Of<PlayerCombatOnline>(kAttacker);
  int attempts = 0;
  for (const Vec2 from : kAttacks) {
    if (guild.Hp() < before) break;
    ++attempts;
    guild.Send(kAttacker, from);
    co_await RealSeconds{1.5};
    guns.CmdStartAutoAttack(NetworkRef::To(*guild.tower()));
    for (int i = 0; i < 80 && guild.Hp() >= before; ++i) co_await RealSeconds{0.1};
    guns.ServerForceStopAttack();
  }
  scenario.Row("5_attack_attempts", "{}", attempts);
  co_await RealSeconds{0.5};
  scenario.Row("5_tower_hit", "hit={} {} (expected repairing=False, under_attack=True)", guild.Hp() < before,
               Snap(guild));
}

}  // namespace

Routine PlayTowerRegeneration(Scenario& scenario) {
  co_await scenario.BotsJoin(2, 6);
  GuildsTower guild(scenario);
  co_await GuildsTower::Found(scenario, guild, "RegenTest", 'G');
  auto& islands = *IslandManager::Instance();
  const int32_t full = guild.tower()->maxHp;
  scenario.Row("setup", "island={} slot={} max_hp={} per_tick={} tick_s={} under_attack_s={} cost={}",
               guild.island(), guild.slot(), full, islands.repairHpPerTick, islands.repairTickSeconds,
               islands.underAttackSeconds, islands.repairStartGoldCost);
  SetHp(guild, 2'000'000);
  scenario.Row("1_damaged", "{}", Snap(guild));
  guild.PressRepair();
  co_await RealSeconds{0.5};
  scenario.Row("2_press_repair", "{} (expected repairing=True, hp unchanged, bank 99000)", Snap(guild));
  guild.PressRepair();
  co_await RealSeconds{0.5};
  scenario.Row("3_press_again", "{} (expected bank unchanged)", Snap(guild));
  co_await RealSeconds{islands.repairTickSeconds + 1.5};
  scenario.Row("4_after_1_minute", "{} (expected hp 2100000, still repairing)", Snap(guild));

  co_await HitTower(scenario, guild);
  scenario.Teleport(kAttacker, 1, 1, Scenario::MiddleOf(1, 1));
  const int64_t bank = guild.Bank();
  guild.PressRepair();
  co_await RealSeconds{0.5};
  scenario.Row("6_press_while_under_attack",
               "{} bank_spent={} (expected refused: repairing=False, bank_spent=0)", Snap(guild),
               bank - guild.Bank());
  const int32_t hp = guild.Hp();
  co_await RealSeconds{islands.underAttackSeconds + 2.0};
  scenario.Row("7_attack_over_no_regen_meanwhile",
               "hp_change={} {} (expected hp_change=0, under_attack=False)", guild.Hp() - hp, Snap(guild));
  guild.PressRepair();
  co_await RealSeconds{0.5};
  scenario.Row("8_press_after_attack", "{} (expected repairing=True)", Snap(guild));

  islands.ServerForceSaveNow();
  Program::Current().files.FlushPendingWrites(10s);  // nobody plays here who could notice
  co_await RealSeconds{5};
  const int32_t left = guild.Slot().repairSecondsToNext;
  islands.ServerResumeRepairs();
  scenario.Row("9_saved_and_resumes_after_restart", "saved_line={} resumed={}", SavedLine(guild),
               guild.Slot().repairSecondsToNext > left);
  SetHp(guild, full - islands.repairHpPerTick / 2);
  co_await RealSeconds{islands.repairTickSeconds + 2.5};
  scenario.Row("10_completes_at_full", "{} (expected hp={}, repairing=False)", Snap(guild), full);
  guild.Disband();
  scenario.Done();
}
