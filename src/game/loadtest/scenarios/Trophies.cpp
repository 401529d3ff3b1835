#include "common/content/Catalogues.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/WorldBlocker.h"
#include "common/saving/ActivityLog.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/loadtest/scenarios/Scenarios.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/npc/NpcSpawner.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/TrophyBonusManager.h"
#include "net/Network.h"

namespace {

struct Target {
  std::string name;
  int32_t hits;
};
const Target kTargets[] = {{"Red Korsar", 1000},    {"Gallows Crew", 1000}, {"Silver Cutlass", 1000},
                           {"Glacier Isopod", 500}, {"Moonfin Shark", 500}, {"Reefclaw Crab", 500},
                           {"Tortuga Gang", 37}};

// Microseconds for each of so many hits on one kind of target.
double MeasureHits(const Object& ship, std::string_view target, int count) {
  const std::string key = TrophyProgressKeys::Hit(target);
  const auto start = std::chrono::steady_clock::now();
  for (int i = 0; i < count; ++i) PlayerTrophyOnline::ServerAdd(ship, key, 1);
  const std::chrono::duration<double, std::micro> passed = std::chrono::steady_clock::now() - start;
  return passed.count() / count;
}

// One that a single point of damage does not sink.
Enemy* FindTarget(const std::string& name) {
  for (Enemy* enemy : Scene::Current().All<Enemy>()) {
    if (enemy->InternalName() == name && enemy->currentHp > 1) return enemy;
  }
  return nullptr;
}

// Most kinds live on other maps. Null for one that the designers no longer have.
Enemy* BringTarget(Scenario& scenario, const std::string& name) {
  const auto& here = scenario.Of<MapLocationOnline>(0);
  const Vec2 place = WorldBlocker::GetNearestWater(scenario.Ship(0).position().Flat() + Vec2{8, 0});
  Enemy* enemy = nullptr;
  if (const NpcTemplate* npc = Content().npcs.Find(name)) {
    enemy = &NpcSpawner::Instance()->SpawnNpcAt(*npc, place, here.mapNumber, here.mapLayer);
  } else if (const MonsterTemplate* monster = Content().monsters.Find(name)) {
    enemy = &MakeSeaMonster(Scene::Current(), *monster, place);
    Network::Current().Spawn(enemy->object());
  }
  if (!enemy) return nullptr;
  for (Synced<int32_t>* hp : {&enemy->maxHp, &enemy->currentHp}) *hp = 10'000;
  return enemy;
}

Routine Hit(Scenario& scenario, Target target) {
  std::string key = target.name;
  std::replace(key.begin(), key.end(), ' ', '_');
  std::string_view way = "damage (real NpcIdentityOnline/MonsterIdentityOnline.ServerTakeDamage)";
  const Ref<Enemy> guest = FindTarget(target.name) ? nullptr : BringTarget(scenario, target.name);
  for (int32_t hits = 0; hits < target.hits; ++hits) {
    Object& ship = scenario.Ship(0);
    if (Enemy* enemy = FindTarget(target.name)) {
      enemy->ServerTakeDamage(1, ship.Get<NetworkIdentity>());
      if (hits % 250 == 249) co_await NextFrame{};
      continue;
    }
    way = hits > 0 ? "damage+hook" : "hook (target not spawned)";
    PlayerTrophyOnline::ServerAdd(ship, TrophyProgressKeys::Hit(target.name), target.hits - hits);
    break;
  }
  if (guest) guest->object().Destroy();
  scenario.Row("via_" + key, "{}", way);
  scenario.Row("hits_" + key, "{}", target.hits);
}

Routine MeasureAll(Scenario& scenario) {
  constexpr int64_t kPearls = 2'000'000;
  co_await RealSeconds{3};
  {
    const auto context = ActivityLog::Context("loadtest", "trophy test pearls");
    scenario.Of<PlayerWalletOnline>(0).ServerAddPearl(kPearls);
  }
  scenario.Row("granted_pearls", "{}", kPearls);
  scenario.Row("bench_us_per_hit_unrelated_key", "{:.2f}",
               MeasureHits(scenario.Ship(0), "ZZ Not A Trophy Target", 20'000));
  scenario.Row("bench_us_per_hit_required_key", "{:.1f}",
               MeasureHits(scenario.Ship(0), "Thirteen Wolves", 300));
  co_await NextFrame{};
  const auto start = std::chrono::steady_clock::now();
  int32_t total = 0;
  for (const Target& target : kTargets) {
    co_await Hit(scenario, target);
    total += target.hits;
  }
  scenario.Row("hit_total", "{}", total);
  scenario.Row("hit_ms_total", "{}",
               std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - start)
                   .count());
  const auto& trophies = scenario.Of<PlayerTrophyOnline>(0);
  for (const std::string id : {"t_renegade_colours", "t_frozen_heart", "t_buccaneer_ledger"}) {
    scenario.Row("server_level_" + id, "{}", trophies.GetTrophyLevel(id));
    if (const TrophyDefinition* trophy = Content().trophies.Find(id))
      scenario.Row("server_progress_" + id, "{}",
                   fmt::format("{}", fmt::join(trophies.GetRequirementProgress(*trophy), "/")));
  }
}

}  // namespace

Routine PlayTrophies(Scenario& scenario) {
  const std::string mode = Program::Current().commandLine.Choice("-trophytest", "idle");
  scenario.Row("mode", "{}", mode);
  co_await scenario.BotsJoin(1, 0);
  scenario.Row("bot_joined", "{}", scenario.Account(0));
  if (mode == "hit") co_await MeasureAll(scenario);
  while (scenario.IsAtSea(0)) {
    const auto& trophies = scenario.Of<PlayerTrophyOnline>(0);
    const auto inSlot = [&](const char* trophy, const char* shelf) {
      return fmt::format("L{}@{}", trophies.GetTrophyLevel(trophy), trophies.GetTrophyInSlot(shelf, 0));
    };
    scenario.Row("server_state",
                 "npcDmg%={} maxHp={} speedMul={:.2f} slots s1_0={} s2_0={} s2_1={} renegade={} frozen={}",
                 TrophyBonusManager::GetBonusPercent(scenario.Ship(0), TrophyStat::NpcDamagePercent),
                 scenario.Of<PlayerStatsOnline>(0).maxHp, scenario.Of<ShipMovement>(0).trophySpeedMultiplier,
                 trophies.GetSlotLevel("shelf_1", 0), trophies.GetSlotLevel("shelf_2", 0),
                 trophies.GetSlotLevel("shelf_2", 1), inSlot("t_renegade_colours", "shelf_2"),
                 inSlot("t_frozen_heart", "shelf_1"));
    co_await RealSeconds{2};
  }
}
