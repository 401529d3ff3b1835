#include <map>

#include "Fight.h"
#include "common/maps/HarborZone.h"
#include "game/combat/PlayerDizzyEffectOnline.h"
#include "game/combat/PlayerFreezeEffectOnline.h"

namespace {

struct SpecialShots : Fight {
  SpecialShots()
      : Fight({}, [](Catalogues& content) {
          for (const char* ammo : {"Ammo_Ice", "heartbreaker"}) {
            content.ammunition.Add({.ammoId = ammo, .damagePerCannon = 1});
            content.playerShip->startingAmmo.push_back({ammo, 1000});
          }
        }) {}
};

}  // namespace

TEST_F(SpecialShots, UpsetTheCrewNowAndThen) {
  const struct {
    const char* ammo;
    float chance;
    bool freezes, makesDizzy;
  } cases[] = {{"Ammo_Ice", 51, true, false},
               {"Ammo_Ice", 49, false, false},
               {"heartbreaker", 51, false, true},
               {"heartbreaker", 49, false, false},
               {"iron", 100, false, false}};
  for (const auto& [ammo, chance, freezes, makesDizzy] : cases) {
    In(world.server(), [&] {
      auto dice = std::make_unique<LoadedDice>();
      dice->value = 0.5;
      Program::Current().random = std::move(dice);
      Content().playerShip->iceFreezeChance = Content().playerShip->heartbreakerDizzyChance = chance;
      ASSERT_TRUE(Of<PlayerAmmoInventoryOnline>(kAli).ServerSelectAmmo(ammo));
    });
    Attack(*ali, kVeli);
    world.Run(2s);
    EXPECT_EQ(Of<PlayerFreezeEffectOnline>(kVeli).isFrozen, freezes) << ammo << " " << chance;
    EXPECT_EQ(Of<PlayerDizzyEffectOnline>(kVeli).isDizzy, makesDizzy) << ammo << " " << chance;
    In(world.server(), [&] { Guns(kAli).ServerForceStopAttack(); });
    world.Run(8s);  // until the crew is well again
    Place(kVeli, 3, kMiddle + Vec2(5, 0));
  }
}

TEST_F(Fight, ADizzyCrewDoesNotSailIntoTheHarbour) {
  In(world.server(), [this] {
    Of<ShipMovement>(kVeli).ServerPlaceOnMap(1, 1, *HarborZone::TryGetPoint() - Vec2(6, 5));
    Of<PlayerDizzyEffectOnline>(kVeli).ServerApplyDizzy(10);  // on the way to the upper right corner
  });
  EXPECT_FALSE(world.RunUntil([this] { return HarborZone::Contains(Ship(kVeli)); }, 10s));
}

// The captain's line breaks, and the fight goes on as if nothing had been.
TEST_F(Fight, GoesOnWhenACaptainSignsInAgain) {
  Attack(*veli, kAli);
  world.Run(2s);
  In(world.server(), [&] { Of<PlayerFreezeEffectOnline>(kVeli).ServerApplyFreeze(30); });
  const int32_t hp = Stats(kVeli).currentHp;
  const double nextFire = Guns(kVeli).nextFireTime;
  Attack(*ali, kVeli);
  world.Run(500ms);
  const Ref<Object> ship(Ship(kVeli));
  world.Drop(*veli);
  veli = &world.Arrive(kVeli, "Veli");
  EXPECT_EQ(&Ship(kVeli), ship.Get());
  world.Run(2s);
  EXPECT_LT(Stats(kVeli).currentHp, hp) << "the shots that were on their way have landed";
  EXPECT_TRUE(Guns(kAli).autoAttacking);
  EXPECT_TRUE(Of<PlayerFreezeEffectOnline>(kVeli).isFrozen);
  EXPECT_EQ(Guns(kVeli).nextFireTime, nextFire);
  Attack(*veli, kAli);
  EXPECT_TRUE(world.RunUntil([&] { return Guns(kVeli).autoAttacking.Get(); })) << "the orders are heard";
}

TEST_F(Fight, FiresWhenItsGunsHaveReloadedHoweverOftenItAims) {
  Attack(*ali, kVeli);
  world.Run(1s);
  const double nextFire = Guns(kAli).nextFireTime;
  const auto now = [this] { return In(world.server(), [] { return Clock::Current().NetworkTime(); }); };
  while (now() < nextFire) {
    EXPECT_EQ(AmmoOf(kAli), 990);
    In(world.server(), [&] {
      Guns(kAli).ServerForceStopAttack();
      for (int i = 0; i < 2; ++i) Guns(kAli).CmdStartAutoAttack(NetworkRef::To(Stats(kVeli)));
    });
    world.Run(70ms);
  }
  EXPECT_EQ(AmmoOf(kAli), 980);
  EXPECT_LT(Guns(kAli).nextFireTime, nextFire + 5.1) << "at once";
  In(world.server(), [&] { Guns(kAli).nextFireTime = now() + 1; });
  world.Run(1100ms);
  EXPECT_EQ(AmmoOf(kAli), 970) << "a reload may become shorter meanwhile";
}

// Else the guns of all whom a late frame has kept waiting would fire together from then on.
TEST_F(Fight, KeepsEachCaptainsRhythmWhenAFrameComesLate) {
  const auto apart = [this] { return Guns(kVeli).nextFireTime - Guns(kAli).nextFireTime; };
  Attack(*ali, kVeli);
  world.Run(60ms);
  Attack(*veli, kAli);
  world.Run(1s);
  const double before = apart(), due = Guns(kVeli).nextFireTime;
  ASSERT_GT(before, 0.03);
  const auto now = [this] { return In(world.server(), [] { return Clock::Current().NetworkTime(); }); };
  while (now() < due - 0.1) world.Run(10ms);
  world.frameStep = 0.6;
  world.Run(600ms);
  EXPECT_EQ(AmmoOf(kAli), 980);
  EXPECT_EQ(AmmoOf(kVeli), 980);
  EXPECT_NEAR(apart(), before, 1e-6);
}

// Two captains attack, leave the reach, lose their line, sink, come back and sign in again, in any order.
TEST_F(Fight, KeepsItsBooksWhateverHappens) {
  world.frameStep = 0.05;
  int kills = 0, rewards = 0;
  In(world.server(), [&] {
    PlayerCombatOnline::CaptainSunk().SubscribeForever([&](const PlayerCombatOnline::Kill&) { ++rewards; });
  });
  for (uint64_t seed = 1; seed <= 8; ++seed) {
    Random random(seed);
    std::string story;
    std::map<int32_t, bool> wasDead;
    for (int step = 0; step < 120; ++step) {
      const bool isAli = random.Chance(0.5f);
      const int32_t account = isAli ? kAli : kVeli, other = isAli ? kVeli : kAli;
      Program*& client = isAli ? ali : veli;
      const int action = random.Whole(0, 9);
      story += (isAli ? 'a' : 'v') + std::to_string(action);
      if (action < 4) {
        Attack(*client, other);
      } else if (action == 4) {
        Place(account, 3, kMiddle + Vec2(random.Range(-20, 20), random.Range(-20, 20)));
      } else if (action == 5) {
        world.Drop(*client);
        world.Run(std::chrono::duration<double>(random.Range(0, 5)));
        client = &world.Arrive(account, isAli ? "Ali" : "Veli");
      } else if (action < 8) {
        In(*client, [] {
          auto* stats = Network::Current().localPlayer()->object().Get<PlayerStatsOnline>();
          stats->ToServer<&PlayerStatsOnline::CmdRequestRespawn>();
        });
        Place(account, 3, kMiddle + Vec2(isAli ? -3 : 3, 0));
      } else {
        In(world.server(), [&] { Stats(account).ServerHeal(random.Whole(0, 500)); });
      }
      const int32_t ammoBefore[] = {AmmoOf(kAli), AmmoOf(kVeli)};
      const double fireBefore[] = {Guns(kAli).nextFireTime, Guns(kVeli).nextFireTime};
      for (int frames = random.Whole(1, 80); frames > 0; --frames) {
        world.Run(50ms);
        for (const int32_t each : {kAli, kVeli}) {
          const PlayerStatsOnline& stats = Stats(each);
          ASSERT_GE(stats.currentHp, 0) << seed << ": " << story;
          ASSERT_LE(stats.currentHp, stats.maxHp) << seed << ": " << story;
          ASSERT_GE(stats.pendingDamage, 0) << seed << ": " << story;
          ASSERT_EQ(stats.isDead, stats.currentHp < 1) << seed << ": " << story;
          if (stats.isDead && !std::exchange(wasDead[each], true)) ++kills;
          if (!stats.isDead) wasDead[each] = false;
        }
      }
      const int volleys[] = {Guns(kAli).nextFireTime != fireBefore[0],
                             Guns(kVeli).nextFireTime != fireBefore[1]};
      const int32_t spent[] = {ammoBefore[0] - AmmoOf(kAli), ammoBefore[1] - AmmoOf(kVeli)};
      for (int i = 0; i < 2; ++i) ASSERT_EQ(spent[i], volleys[i] * 10) << seed << ": " << story;
      ASSERT_EQ(rewards, kills) << "each sinking is rewarded once; " << seed << ": " << story;
    }
    In(world.server(), [&] {
      for (const int32_t each : {kAli, kVeli}) {
        Of<PlayerAmmoInventoryOnline>(each).ServerAddAmmo("iron", 5000);
        if (Stats(each).isDead) Stats(each).ServerRespawnRandom();
      }
    });
    world.Run(6s);
  }
  EXPECT_GT(kills, 10) << "they do fight";
}
