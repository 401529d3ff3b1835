#include <gmock/gmock.h>

#include "Fight.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/NpcIdentityOnline.h"

TEST_F(Fight, SinksAShipThatComesBack) {
  Attack(*ali, kVeli);
  world.Run(1s);
  EXPECT_EQ(Stats(kVeli).pendingDamage, 200) << "ten guns of 20, on their way";
  EXPECT_EQ(Stats(kVeli).currentHp, 1000);
  world.Run(1s);
  EXPECT_EQ(Stats(kVeli).pendingDamage, 0);
  EXPECT_EQ(Stats(kVeli).currentHp, 800);
  EXPECT_EQ(AmmoOf(kAli), 990);

  ASSERT_TRUE(world.RunUntil([&] { return Stats(kVeli).isDead.Get(); }));
  EXPECT_EQ(AmmoOf(kAli), 950) << "five volleys sink 1000 HP";
  EXPECT_FALSE(Guns(kAli).autoAttacking);
  world.Run(1s);
  In(*veli, [] {
    const auto& own = *Network::Current().localPlayer()->object().Get<PlayerStatsOnline>();
    EXPECT_TRUE(own.isDead);
    EXPECT_EQ(own.lastKillerName.Get(), "Ali");
  });

  In(*veli, [] {
    Network::Current()
        .localPlayer()
        ->object()
        .Get<PlayerStatsOnline>()
        ->ToServer<&PlayerStatsOnline::CmdRequestRespawn>();
  });
  world.Run(500ms);
  EXPECT_FALSE(Stats(kVeli).isDead);
  EXPECT_EQ(Stats(kVeli).currentHp, 100);
  EXPECT_EQ(Of<ShipMovement>(kVeli).hpPenaltyMultiplier, 0.5f);
  EXPECT_EQ(Of<MapLocationOnline>(kVeli).MapCode(), "3/1");
}

TEST_F(Fight, IsNotForPeacefulMaps) {
  Place(kAli, 2, {66 + 264, 66});
  Place(kVeli, 2, {66 + 264, 70});
  world.Run(100ms);
  Attack(*ali, kVeli);
  world.Run(10s);
  EXPECT_EQ(Stats(kVeli).currentHp, 1000);
  EXPECT_EQ(AmmoOf(kAli), 1000);
  In(*ali, [aim = NetworkRef::To(Stats(kVeli))] {
    auto* targeting = Network::Current().localPlayer()->object().Get<PlayerTargeting>();
    targeting->SelectTarget(aim.Get()->object().Get<Combatant>());
    targeting->Attack();
  });
  world.Run(100ms);
  EXPECT_THAT(CaptainWorld::ScreenOf(*ali),
              testing::HasSubstr("Bu haritada kaptanlar birbirine saldıramaz."));
}

TEST_F(Fight, DoesNotFollowAShipIntoPeacefulWaters) {
  Attack(*ali, kVeli);
  world.Run(1s);
  ASSERT_EQ(Stats(kVeli).pendingDamage, 200) << "on its way";
  Place(kVeli, 2, {66 + 264, 70});
  world.Run(5s);
  EXPECT_EQ(Stats(kVeli).pendingDamage, 0) << "it has landed";
  EXPECT_EQ(Stats(kVeli).currentHp, 1000);
}

TEST_F(Fight, IsNotLeftWhileOnesOwnGunsFire) {
  const auto ask = [&]<auto Command>() {
    In(*ali, [] { OfOwnShip<PlayerOfflineKeeper>()->ToServer<Command>(); });
    world.Run(100ms);
  };
  In(world.server(), [&] { Stats(kVeli).currentHp = 100'000; });
  Attack(*ali, kVeli);
  ask.operator()<&PlayerOfflineKeeper::CmdBeginLogout>();
  world.Run(30s);
  ask.operator()<&PlayerOfflineKeeper::CmdRequestImmediateDestroy>();
  ASSERT_TRUE(world.ShipOf(kAli));
  In(world.server(), [&] { Guns(kAli).ServerForceStopAttack(); });
  world.Run(1s);
  ask.operator()<&PlayerOfflineKeeper::CmdRequestImmediateDestroy>();
  EXPECT_FALSE(world.ShipOf(kAli));
}

// What a changed client may send.
TEST_F(Fight, CannotBeCheated) {
  const auto fires = [&](int32_t target) {
    const int32_t before = AmmoOf(kAli);
    Attack(*ali, target);
    world.Run(200ms);
    const bool fired = AmmoOf(kAli) < before;
    In(world.server(), [&] { Guns(kAli).ServerForceStopAttack(); });
    return fired;
  };
  const auto ready = [&] { In(world.server(), [&] { Guns(kAli).nextFireTime = 0; }); };

  EXPECT_FALSE(fires(kAli)) << "at itself";
  Place(kVeli, 3, kMiddle + Vec2(12.5f, 0));
  EXPECT_FALSE(fires(kVeli)) << "out of range";
  Place(kVeli, 3, kMiddle + Vec2(11.5f, 0));
  EXPECT_TRUE(fires(kVeli));
  for (int i = 0; i < 20; ++i) EXPECT_FALSE(fires(kVeli)) << "before it has reloaded";
  world.Run(1s);
  EXPECT_TRUE(fires(kVeli));

  ready();
  In(world.server(), [&] { Of<PlayerStealthOnline>(kVeli).ServerHide(60); });
  EXPECT_FALSE(fires(kVeli)) << "at what it does not see";
  In(world.server(), [&] { Of<PlayerStealthOnline>(kVeli).ServerBreakInvisible(); });
  In(world.server(), [&] { Of<PlayerAmmoInventoryOnline>(kAli).ServerRemoveAmmo("iron", 975); });
  EXPECT_FALSE(fires(kVeli)) << "with half of the shots for a volley";
  In(world.server(), [&] { Of<PlayerAmmoInventoryOnline>(kAli).ServerAddAmmo("iron", 100); });
  In(world.server(), [&] { Stats(kVeli).ServerTakeDamage(5000); });
  EXPECT_FALSE(fires(kVeli)) << "at a wreck";
  In(world.server(), [&] {
    Stats(kVeli).ServerAdminRestoreFull();
    Stats(kAli).ServerTakeDamage(5000);
  });
  EXPECT_FALSE(fires(kVeli)) << "after it has sunk";
  In(world.server(), [&] { Stats(kAli).ServerAdminRestoreFull(); });
  Place(kAli, 1, {56, 66});
  Place(kVeli, 1, {58, 66});
  EXPECT_FALSE(fires(kVeli)) << "from the harbour";
  EXPECT_FALSE(Guns(kAli).autoAttacking);
}

TEST_F(Fight, RepairsWhenItIsOver) {
  const auto repair = [&] {
    In(*veli, [] {
      auto* crew = Network::Current().localPlayer()->object().Get<PlayerRepairOnline>();
      crew->ToServer<&PlayerRepairOnline::CmdStartRepair>();
    });
    world.Run(100ms);
    return Of<PlayerRepairOnline>(kVeli).isRepairing.Get();
  };
  In(world.server(), [&] {
    Content().playerShip->healPerTick = 300;
    Stats(kVeli).ServerTakeDamage(500);
  });
  EXPECT_FALSE(repair()) << "too soon after the last hit";
  world.Run(3s);
  ASSERT_TRUE(repair());
  world.Run(3s);
  EXPECT_EQ(Stats(kVeli).currentHp, 800);
  In(world.server(), [&] { Stats(kVeli).ServerTakeDamage(100); });
  EXPECT_FALSE(Of<PlayerRepairOnline>(kVeli).isRepairing) << "a hit ends it";
  world.Run(4s);
  ASSERT_TRUE(repair());
  world.Run(4s);
  EXPECT_EQ(Stats(kVeli).currentHp, 1000);
  EXPECT_FALSE(Of<PlayerRepairOnline>(kVeli).isRepairing);
}

TEST_F(Fight, ACaptainSinksAnEqualWhoOnlyRepairs) {
  const auto repair = [&] {
    In(world.server(), [&] {
      auto& crew = Of<PlayerRepairOnline>(kVeli);
      if (!crew.isRepairing) crew.ServerStartRepair();
    });
  };
  In(world.server(), [&] {
    Content().playerShip->healPerTick = 2400;
    Content().ammunition.Find("iron")->damagePerCannon = 180;
    Content().cannons.Find("gun")->reloadSeconds = 7;
    Stats(kVeli).maxHp = 5000;
    Stats(kVeli).ServerTakeDamage(1);
  });
  world.Run(3100ms);
  repair();
  world.Run(3100ms);
  EXPECT_EQ(Stats(kVeli).currentHp, 999 + 2400) << "after other damage";

  In(*ali, [aim = NetworkRef::To(Stats(kVeli))] {
    OfOwnShip<PlayerTargeting>()->SelectTarget(aim.Get()->object().Get<Combatant>());
    OfOwnShip<PlayerTargeting>()->Attack();
  });
  const auto sinks = [&] {
    repair();
    return Stats(kVeli).isDead.Get();
  };
  EXPECT_TRUE(world.RunUntil(sinks, 1min));
}

TEST_F(Fight, ARepairmanHealsEveryThreeSeconds) {
  In(world.server(), [&] {
    Content().playerShip->johnHealPerTick = 6000;
    Of<PlayerTimedBuffOnline>(kVeli).ServerAddRepairmanJohnDays(1);
    Stats(kVeli).maxHp = 100'000;
    Stats(kVeli).currentHp = 1;
  });
  world.Run(31s);
  EXPECT_EQ(Stats(kVeli).currentHp, 1 + 10 * 6000);
  In(world.server(), [&] { Stats(kVeli).ServerTakeDamage(1); });
  world.Run(3s);
  EXPECT_EQ(Stats(kVeli).currentHp, 10 * 6000 + 2500) << "under fire";
}

TEST_F(Fight, ThrownItemsSlowAndHurt) {
  const NetworkRef aim = NetworkRef::To(Stats(kVeli));
  In(world.server(), [&] {
    Content().items.Add({.itemId = "hell_fire",
                         .displayName = "Ateş",
                         .isProjectileItem = true,
                         .maxRange = 6,
                         .damage = 300});
    Of<PlayerItemInventoryOnline>(kAli).ServerAddItem("hell_fire", 5);
    auto& items = Of<PlayerItemInventoryOnline>(kVeli);
    items.itemAmounts.Set("shield", 1);
    items.shieldEnabled = true;
  });
  std::string seen;
  In(*ali, [&] {
    Combatant::ImpactSeen().SubscribeForever([&](Combatant&, const Combatant::Impact& impact) {
      seen += std::to_string(impact.damage) + (impact.shield ? " shield" : "");
    });
  });
  const auto throwIt = [&] {
    In(*ali, [&] {
      auto* items = Network::Current().localPlayer()->object().Get<PlayerItemInventoryOnline>();
      items->ToServer<&PlayerItemInventoryOnline::CmdUseProjectileItem>("hell_fire", aim);
    });
    world.Run(100ms);
  };
  throwIt();
  EXPECT_EQ(Stats(kVeli).EffectiveRemainingHp(), 700);
  EXPECT_EQ(Of<ShipMovement>(kVeli).slowEffectMultiplier, 0.5f);
  throwIt();  // too soon
  world.Run(25s);
  EXPECT_EQ(Stats(kVeli).currentHp, 730);
  EXPECT_EQ(seen, "270 shield") << "his last one";
  Place(kVeli, 3, kMiddle + Vec2(9, 0));
  throwIt();  // too far
  Place(kAli, 2, kMiddle);
  Place(kVeli, 2, kMiddle);
  throwIt();  // in peaceful waters
  EXPECT_EQ(Of<PlayerItemInventoryOnline>(kAli).GetItemAmount("hell_fire"), 4);
  EXPECT_EQ(Stats(kVeli).EffectiveRemainingHp(), 730);
}

TEST_F(Fight, APirateIsSlowUntilTheLastThrowEnds) {
  NpcIdentityOnline* pirate = nullptr;
  In(world.server(), [&] {
    for (const char* id : {"net", "chain"}) {
      Content().items.Add({.itemId = id, .isProjectileItem = true, .slowDuration = 5, .maxRange = 0});
      Of<PlayerItemInventoryOnline>(kAli).ServerAddItem(id, 1);
    }
    Content().npcs.Add({.templateName = "Calm", .npcName = "Calm", .npcType = 1, .maxHp = 1000});
    pirate = &MakeNpcShip(world.server().scene, *Content().npcs.Find("Calm"), kMiddle + Vec2(3, 3));
    pirate->object().Get<MapLocationOnline>()->mapNumber = 3;
    pirate->object().Get<MapLocationOnline>()->mapLayer = 1;
    Network::Current().Spawn(pirate->object());
  });
  world.Run(500ms);
  const auto speedAfter = [&](const char* id, std::chrono::milliseconds wait) {
    In(*ali, [id, aim = NetworkRef::To(*pirate)] {
      OfOwnShip<PlayerItemInventoryOnline>()->ToServer<&PlayerItemInventoryOnline::CmdUseProjectileItem>(id,
                                                                                                         aim);
    });
    world.Run(wait);
    return pirate->object().Get<ShipMovement>()->slowEffectMultiplier.Get();
  };
  EXPECT_EQ(speedAfter("net", 3s), 0.5f);
  EXPECT_EQ(speedAfter("chain", 4s), 0.5f);
  world.Run(2s);
  EXPECT_EQ(pirate->object().Get<ShipMovement>()->slowEffectMultiplier, 1);
}
