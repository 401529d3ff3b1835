#include "common/maps/WorldBlocker.h"
#include "game/npc/NpcCombatController.h"
#include "npc/EnemySea.h"

namespace {

class Spawners : public EnemySea {};

TEST_F(Spawners, BringShipsNearCaptainsAndRememberThem) {
  Content().rosters->push_back({"Pirate", 5, 1, 1});
  AddSpawner<NpcSpawner>();
  Run(3);
  EXPECT_EQ(Count<NpcIdentityOnline>(), 0u) << "nobody is there";

  Object& captain = AddCaptain({66, 66});
  Run(3);
  ASSERT_EQ(Count<NpcIdentityOnline>(), 5u);
  NpcIdentityOnline& hurt = *program.scene.First<NpcIdentityOnline>();
  hurt.ServerTakeDamage(400, nullptr);
  captain.Get<MapLocationOnline>()->ServerSetMap(2, 1);
  Run(3);
  EXPECT_EQ(Count<NpcIdentityOnline>(), 0u);

  captain.Get<MapLocationOnline>()->ServerSetMap(1, 1);
  Run(3);
  const auto ships = program.scene.All<NpcIdentityOnline>();
  ASSERT_EQ(ships.size(), 5u);
  EXPECT_EQ(std::ranges::count(ships, 600, [](auto* npc) { return npc->currentHp.Get(); }), 1);
}

TEST_F(Spawners, HaveAllAtSeaWhereTheDesignersWantThat) {
  Content().rosters->push_back({"Pirate", 5, 1, 1});
  AddSpawner<NpcSpawner>([](auto& it) { it.virtualizePopulation = false; });
  Run(3);
  EXPECT_EQ(Count<NpcIdentityOnline>(), 5u) << "also where nobody is";
}

TEST_F(Spawners, BringSunkOnesBackElsewhere) {
  Content().rosters->push_back({"Pirate", 1, 1, 1});
  Content().monsterPlaces->push_back({1, 1, "Turtle", 1});
  AddSpawner<NpcSpawner>();
  AddSpawner<MonsterSpawner>();
  Object& captain = AddCaptain({66, 66});
  Run(2);
  for (Enemy* enemy : program.scene.All<Enemy>()) enemy->ServerTakeDamage(10'000, nullptr);
  Run(2);
  EXPECT_EQ(Count<Enemy>(), 0u);
  Run(10);
  ASSERT_EQ(Count<NpcIdentityOnline>(), 1u) << "after ten seconds";
  const NpcIdentityOnline& npc = *program.scene.First<NpcIdentityOnline>();
  EXPECT_EQ(npc.currentHp, 1000);
  EXPECT_GT(Distance(npc.object().position().Flat(), captain.position().Flat()), 30) << "not on a captain";
  EXPECT_EQ(Count<MonsterIdentityOnline>(), 0u);
  Run(50);
  EXPECT_EQ(Count<MonsterIdentityOnline>(), 1u) << "after a minute";
}

TEST_F(Spawners, KeepTheSeaAliveAroundACaptainWhoStaysInACorner) {
  Content().rosters->push_back({"Pirate", 20, 1, 1});
  auto& spawner = AddSpawner<NpcSpawner>();
  const Object& captain = AddCaptain(MapGridLayout::Instance()->GetMapBounds(1, 1).min + Vec2(3, 3));
  const auto isNear = [&](const auto* npc) {
    return Distance(npc->object().position().Flat(), captain.position().Flat()) < spawner.spawnRadius;
  };
  int64_t near = 0;
  for (int minute = 0; minute < 20; ++minute) {
    Run(60);
    near += std::ranges::count_if(program.scene.All<NpcIdentityOnline>(), isNear);
  }
  EXPECT_GE(near, 40) << "two at a time";
}

TEST_F(Spawners, LeaveSunkCaptainsACalmPlace) {
  Content().rosters->push_back({"Pirate", 12, 1, 1});
  AddSpawner<NpcSpawner>();
  Object& captain = AddCaptain({66, 66});
  Run(3);
  for (int i = 0; i < 10; ++i) {
    captain.Get<PlayerStatsOnline>()->ServerTakeDamage(10'000, nullptr);
    captain.Get<PlayerStatsOnline>()->CmdRequestRespawn();
    for (const auto* npc : program.scene.All<NpcIdentityOnline>()) {
      EXPECT_GT(Distance(npc->object().position().Flat(), captain.position().Flat()),
                npc->object().Get<NpcCombatController>()->detectionRange);
    }
  }
}

TEST_F(Spawners, BringAdmiralsWhenTheirCrewsAreThinned) {
  Content().admirals->push_back({.triggerNpcName = "Pirate", .requiredKills = 3, .admiralPrefab = "Admiral"});
  Content().admirals->push_back({.admiralPrefab = "Admiral", .spawnEveryMinutes = 10, .timedMap = 2});
  auto& spawner = AddSpawner<NpcSpawner>();
  const auto sinkOne = [&](int32_t layer) {
    NpcIdentityOnline& npc = spawner.SpawnNpcAt(Content().npcs[0], {50, 50}, 1, layer);
    npc.ServerTakeDamage(1000, nullptr);
  };
  for (const int32_t layer : {1, 1, 2, 2}) sinkOne(layer);
  Run(1);
  EXPECT_EQ(Count<NpcIdentityOnline>(), 0u) << "each layer counts for itself";
  sinkOne(1);
  Run(1);
  ASSERT_EQ(Count<NpcIdentityOnline>(), 1u);
  EXPECT_NEAR(Distance(program.scene.First<NpcIdentityOnline>()->object().position().Flat(), {50, 50}), 2,
              0.1);
  spawner.ServerAdminClearMap(1, 1);

  Run(611);
  EXPECT_EQ(Count<NpcIdentityOnline>(), 2u) << "by the clock, one on each layer";
  Run(600);
  EXPECT_EQ(Count<NpcIdentityOnline>(), 2u) << "those are still afloat";
}

TEST_F(Spawners, ServeStaffAndEvents) {
  auto& spawner = AddSpawner<NpcSpawner>([](auto& it) {
    it.npcList = {{"Pirate", 4, 1, 1}};
    it.spawnRadius = 200;
  });
  AddCaptain({66, 66});
  Run(3);
  EXPECT_EQ(spawner.ServerAdminSpawnNear("pirate", {50, 50}, 1, 1, 3), 0) << "no such ship";
  EXPECT_EQ(spawner.ServerAdminSpawnNear("Pirate", {50, 50}, 1, 1, 50), 20);
  const auto& boss = spawner.ServerAdminSpawnBoss(Content().npcs[0], {50, 50}, 1, 1, " Kara ", 2.5f);
  EXPECT_EQ(boss.npcName.Get(), "Kara");
  EXPECT_EQ(boss.currentHp, 2500);
  spawner.npcList[0].count = 2;
  EXPECT_EQ(spawner.ServerRefreshRowsFor({"Pirate"}), "removed 29, added 2 (virtual, appear near players)");
  Run(3);
  EXPECT_EQ(Count<NpcIdentityOnline>(), 2u);
  EXPECT_EQ(spawner.ServerAdminClearMap(1, 1), 2);
  Run(13);
  EXPECT_EQ(Count<NpcIdentityOnline>(), 2u) << "the roster's own come back";
}

}  // namespace
