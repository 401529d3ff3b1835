#include <gtest/gtest.h>

#include "common/content/Catalogues.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/NpcIdentityOnline.h"
#include "support/CaptainWorld.h"

TEST(SharedFight, PaysEachCaptainOnceWhoeverLeftMeanwhile) {
  CaptainWorld world([](Catalogues& content) {
    content.npcs.Add({.templateName = "Admiral",
                      .npcName = "Admiral",
                      .npcType = 1,
                      .maxHp = 5000,
                      .useDamageShareReward = true});
  });
  Program& ali = world.Arrive(5);
  In(ali, [] { OfOwnShip<PlayerAfkLogoutWatcher>()->afkSeconds = 3600; });
  Program& banu = world.Arrive(6);
  Program& can = world.Arrive(7);
  NpcIdentityOnline* admiral = nullptr;
  In(world.server(), [&] {
    admiral = &MakeNpcShip(world.server().scene, Content().npcs[0], {90, 90});
    admiral->object().Get<MapLocationOnline>()->mapNumber = 1;
    admiral->object().Get<MapLocationOnline>()->mapLayer = 1;
    Network::Current().Spawn(admiral->object());
  });
  const auto hit = [&](int32_t account, int32_t damage) {
    In(world.server(), [&] { admiral->ServerTakeDamage(damage, &world.ShipOf(account)->identity()); });
  };
  const auto goldOf = [&](int32_t account) {
    return world.ShipOf(account)->object().Get<PlayerWalletOnline>()->gold.Get();
  };
  for (const int32_t account : {5, 6, 7}) hit(account, 1000);
  world.Drop(can);
  world.Run(601s);  // the ship has left the world
  world.Drop(banu);
  world.Arrive(6);  // at once, on a new ship in the place of the old one
  world.Arrive(7);
  hit(7, 500);
  hit(5, 9999);
  hit(5, 9999);
  world.Run(2s);
  EXPECT_EQ(goldOf(5), 2500);
  EXPECT_EQ(goldOf(6), 1000);
  EXPECT_EQ(goldOf(7), 1500);
}
