#include <gmock/gmock.h>

#include <algorithm>

#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/server/CorvaneNetworkManager.h"
#include "game/store/PlayerPremiumOnline.h"
#include "game/travel/view/HuntMapLeaveButtonUI.h"
#include "support/CaptainWorld.h"

namespace {

void Add(CaptainWorld& world, int32_t account, int64_t gold) {
  In(world.server(), [&] { world.PurseOf(account)->ServerAdd(gold); });
}

}  // namespace

TEST(KeptShip, WaitsForItsCaptainThenLeaves) {
  CaptainWorld world(CaptainWorld::NothingElse);  // nobody fires at the ship
  world.Drop(world.Arrive(5));
  Program& ali = world.Arrive(5);
  In(ali, [] { OfOwnShip<PlayerAfkLogoutWatcher>()->afkSeconds = 1e6f; });
  world.Run(601s);
  ASSERT_TRUE(world.ShipOf(5)) << "he was back in time";
  In(world.server(), [&] { world.ShipOf(5)->object().Get<ShipMovement>()->ForceSetPosition({30, 40}); });
  Add(world, 5, 100);
  world.Drop(ali);
  world.Run(599s);
  ASSERT_TRUE(world.ShipOf(5));
  Add(world, 5, -30);  // robbed while the captain is away
  world.Run(3s);
  EXPECT_FALSE(world.ShipOf(5));
  EXPECT_EQ(In(world.server(), [] { return PlayerSaveUtility::LoadFloat(5, "PosX"); }), 30);
  EXPECT_EQ(In(world.server(), [] { return PlayerSaveUtility::LoadLong(5, "Gold"); }), 70);
}

TEST(KeptShip, GoesEarlyWhenItsAddressLeavesShipAfterShip) {
  CaptainWorld world(CaptainWorld::NothingElse);
  const auto leave = [&](int32_t account) {
    world.Drop(world.Arrive(account));
    world.Run(1s);
  };
  for (const int32_t account : {5, 5, 6, 7, 8, 9}) leave(account);
  world.Arrive(6);
  In(world.server(), [&] {
    Scene::Current().First<CorvaneNetworkManager>()->mostShipsLeftFromOneAddress = 3;
    world.ShipOf(5)->object().Get<PlayerStatsOnline>()->lastDamageTime = Clock::Current().NetworkTime();
    world.ShipOf(7)->object().Get<PlayerCombatOnline>()->nextFireTime = Clock::Current().NetworkTime();
  });
  leave(10);
  std::vector<int32_t> atSea;
  for (const int32_t account : {5, 6, 7, 8, 9, 10})
    if (world.ShipOf(account)) atSea.push_back(account);
  EXPECT_THAT(atSea, testing::ElementsAre(5, 6, 7, 10))
      << "5 and 7 escape no fight, and 6 is at the helm again";
}

TEST(KeptShip, CaptainsStartInTheHarbourAndGoOnWhereTheyWere) {
  CaptainWorld world(CaptainWorld::NothingElse);  // nobody fires at the ship
  const auto mapAndPlace = [&] {
    const Object& ship = world.ShipOf(5)->object();
    return std::pair(ship.Get<MapLocationOnline>()->MapCode(), ship.position().Flat());
  };
  Program& first = world.Arrive(5);
  EXPECT_EQ(mapAndPlace().first, "1/1");
  EXPECT_LE(Distance(mapAndPlace().second, {56, 66}), 2.4f);

  In(world.server(), [&] {
    world.ShipOf(5)->object().Get<ShipMovement>()->ServerPlaceOnMap(3, 2, {150, 200});
  });
  world.Drop(first);
  world.Run(1s);
  Program& soon = world.Arrive(5);
  EXPECT_EQ(mapAndPlace(), std::pair(std::string("3/2"), Vec2(150, 200))) << "from the ship that was kept";
  world.Drop(soon);
  world.Run(700s);
  Program& later = world.Arrive(5);
  EXPECT_EQ(mapAndPlace(), std::pair(std::string("3/2"), Vec2(150, 200))) << "from the saved session";

  const auto hull = [&]() -> auto& {
    return *world.ShipOf(5)->object().Get<PlayerStatsOnline>();
  };
  In(world.server(), [&] { hull().ServerTakeDamage(INT32_MAX, nullptr); });
  world.Drop(later);
  world.Run(700s);
  world.Arrive(5);
  EXPECT_EQ(mapAndPlace().first, "1/1") << "a sunk ship was left";
  EXPECT_LE(Distance(mapAndPlace().second, {56, 66}), 2.4f);
  EXPECT_EQ(hull().currentHp, hull().HpAfterSinking());
}

// Such a ship comes with the map number that every new one has.
TEST(KeptShip, OnTheHuntMapShowsItsCaptainTheWayBack) {
  CaptainWorld world;
  Program& first = world.Arrive(5);
  In(world.server(), [&] { world.ShipOf(5)->object().Get<ShipMovement>()->ServerPlaceOnMap(0, 0, {0, 0}); });
  world.Drop(first);
  world.Run(1s);
  Program& again = world.Arrive(5);
  const auto isShown = [&] { return again.scene.First<HuntMapLeaveButtonUI>(); };
  EXPECT_TRUE(world.RunUntil([&] { return In(again, isShown); }, 5s));
  In(world.server(), [&] {
    world.ShipOf(5)->object().Get<ShipMovement>()->ServerPlaceOnMap(1, 1, {50, 50});
  });
  world.Run(1s);
  EXPECT_FALSE(In(again, isShown));
}

TEST(KeptShip, HandsOverToTheSecondDevice) {
  CaptainWorld world;
  Program& phone = world.Arrive(5);
  Add(world, 5, 100);
  const Ref<Purse> before = world.PurseOf(5);
  Program& desk = world.Arrive(5);
  EXPECT_EQ(world.PurseOf(5), before.Get()) << "the same ship, with all that happens to it";
  EXPECT_EQ(world.PurseOf(5)->gold, 100);
  const auto ships = [&] { return world.server().scene.All<PlayerOfflineKeeper>().size(); };
  EXPECT_EQ(In(world.server(), ships), 1u) << "nobody has two ships at sea";
  world.Run(1s);
  EXPECT_FALSE(In(phone, [] { return Network::Current().IsConnected(); })) << "the first device is put out";
  EXPECT_THAT(world.ScreenOf(phone), testing::HasSubstr("Hesabına başka bir cihazdan giriş yapıldı."));
  In(desk, [] {
    OfOwnShip<PlayerShipProfileOnline>()->ToServer<&PlayerShipProfileOnline::CmdChangePlayerName>("Veli");
  });
  world.Run(1s);
  EXPECT_EQ(world.ShipOf(5)->playerName.Get(), "Veli") << "and the second is heard";
  Add(world, 5, -60);
  world.Run(700s);
  EXPECT_EQ(In(world.server(), [] { return PlayerSaveUtility::LoadLong(5, "Gold"); }), 40);
}

namespace {

// A captain who wants to leave the game at once.
struct Leaving : CaptainWorld {
  const LogRecorder log;
  Program& ali = Arrive(5);

  Leaving() {
    In(server(), [this] { ShipOf(5)->object().Get<PlayerPremiumOnline>()->AddPremiumDays(1); });
  }

  template <auto Command>
  void Ask() {
    In(ali,
       [] { Network::Current().localPlayer()->object().Get<PlayerOfflineKeeper>()->ToServer<Command>(); });
    Run(100ms);
  }
  void Begin() { Ask<&PlayerOfflineKeeper::CmdBeginLogout>(); }
  // The captain comes back elsewhere in the meantime.
  void BeginWhileSunk() {
    In(server(), [this] { Stats().isDead = true; });
    Begin();
    In(server(), [this] {
      Stats().isDead = false;
      ShipOf(5)->object().Get<ShipMovement>()->ForceSetPosition({30, 40});
    });
  }
  bool MayLeave() {
    Ask<&PlayerOfflineKeeper::CmdRequestImmediateDestroy>();
    return !ShipOf(5);
  }
  PlayerStatsOnline& Stats() { return *ShipOf(5)->object().Get<PlayerStatsOnline>(); }
  void Hurt() {
    In(server(), [this] { Stats().lastDamageTime = Clock::Current().NetworkTime(); });
  }
};

}  // namespace

TEST(KeptShip, LeavesAtOnceAfterACleanCountdown) {
  Leaving world;
  EXPECT_FALSE(world.MayLeave()) << "no countdown";
  world.Begin();
  world.Run(5s);
  EXPECT_FALSE(world.MayLeave()) << "too short";
  world.Run(5s);
  world.Hurt();
  EXPECT_FALSE(world.MayLeave()) << "not out of a fight";
  world.Run(10s);
  world.Begin();
  world.Run(36s);
  EXPECT_FALSE(world.MayLeave()) << "begun long ago, to vanish when an enemy comes";
  world.Begin();
  world.Run(10s);
  In(world.server(), [&] { world.Stats().pendingDamage = world.Stats().currentHp.Get(); });
  EXPECT_FALSE(world.MayLeave()) << "a volley that sinks it is on its way";
  In(world.server(), [&] { world.Stats().pendingDamage = 10; });
  world.Run(1s);
  EXPECT_TRUE(world.MayLeave()) << "his game ends now, and he believes the ship in port";
  EXPECT_EQ(In(world.server(), [] { return CorvaneNetworkManager::OnlineAccountCount(); }), 0);
}

TEST(KeptShip, WaitsAsLongAsItsCaptainHasTo) {
  CaptainWorld world;
  Program& ali = world.Arrive(5);
  const auto ask = [&]<auto Command>() {
    In(ali, [] { OfOwnShip<PlayerOfflineKeeper>()->ToServer<Command>(); });
    world.Run(100ms);
  };
  ask.operator()<&PlayerOfflineKeeper::CmdBeginLogout>();
  for (const bool isOver : {false, true}) {
    world.Run(isOver ? 18s : 11s);
    ask.operator()<&PlayerOfflineKeeper::CmdRequestImmediateDestroy>();
    EXPECT_EQ(!world.ShipOf(5), isOver);
  }
}

TEST(KeptShip, MayComeBackElsewhereBeforeItLeavesButNotFight) {
  Leaving world;
  world.BeginWhileSunk();
  world.Run(10s);
  world.Hurt();
  ASSERT_FALSE(world.MayLeave());
  In(world.server(), [&] { world.Stats().lastDamageTime = -1000; });
  world.Run(1s);  // nobody may ask more often
  EXPECT_TRUE(world.MayLeave());
}

TEST(KeptShip, SailsTooLongAfterItsSinkingToVanishAtOnce) {
  Leaving world;
  world.BeginWhileSunk();
  world.Run(70s);
  EXPECT_FALSE(world.MayLeave());
}

TEST(AfkLogout, AsksAfterFiveIdleMinutes) {
  CaptainWorld world;
  Program& ali = world.Arrive(5);
  world.Run(100ms);
  int asked = 0;
  In(ali, [&] { PlayerAfkLogoutWatcher::IdleTooLong().SubscribeForever([&asked] { ++asked; }); });
  world.Run(290s);
  In(ali, [] { Input::Current().mouse = {100, 100}; });
  world.Run(290s);
  EXPECT_EQ(asked, 0);
  world.Run(21s);
  EXPECT_EQ(asked, 3);
  const auto fight = [&](bool isFighting) {
    In(ali, [&] { OfOwnShip<PlayerCombatOnline>()->autoAttacking = isFighting; });
    world.Run(100ms);
  };
  fight(true);
  fight(false);
  world.Run(290s);
  EXPECT_EQ(asked, 3) << "whoever has just watched a fight is not away";
  In(ali, [] { Input::Current().fingers = {{.id = 1, .at = {100, 100}, .wentDown = true}}; });
  world.Run(100ms);
  In(ali, [] { Input::Current().fingers.front().wentUp = true; });
  world.Run(290s);
  EXPECT_EQ(asked, 3) << "nor whoever touches the screen";
}

// Signs in, drops, takes over, logs out, waits and restarts in any order. No coin is lost, and neither a coin
// nor the ship is ever doubled.
TEST(KeptShip, NeverLosesOrDoublesACoin) {
  for (uint64_t seed = 1; seed <= 20; ++seed) {
    Random random(seed);
    CaptainWorld world;
    world.frameStep = 0.05;
    std::vector<Program*> clients;
    int64_t gold = 0;
    std::string story;
    for (int step = 0; step < 40; ++step) {
      const int action = random.Whole(0, 8);
      story += std::to_string(action);
      if (action == 0 && clients.size() < 4) {
        clients.push_back(&world.SignIn(5));
      } else if (action == 1 && !clients.empty()) {
        world.Drop(*clients.back());
        clients.pop_back();
      } else if (action == 2) {
        world.frameStep = 0.5;
        world.Run(std::chrono::duration<double>(random.Range(0, 700)));
        world.frameStep = 0.05;
      } else if (action == 3 && random.Chance(0.3f)) {
        world.StopServer();
        world.Run(100ms);
        world.StartServer();
      } else if (action == 4 && !clients.empty()) {
        In(*clients.back(), [] {
          NetworkIdentity* ship = Network::Current().localPlayer();
          if (!ship) return;
          auto* keeper = ship->object().Get<PlayerOfflineKeeper>();
          keeper->ToServer<&PlayerOfflineKeeper::CmdBeginLogout>();
        });
        world.Run(30s);
        In(*clients.back(), [] {
          NetworkIdentity* ship = Network::Current().localPlayer();
          if (ship)
            ship->object()
                .Get<PlayerOfflineKeeper>()
                ->ToServer<&PlayerOfflineKeeper::CmdRequestImmediateDestroy>();
        });
      } else if (Purse* purse = world.PurseOf(5)) {
        ASSERT_EQ(purse->gold, gold) << "seed " << seed << " after " << story;
        const int64_t change = random.Whole(-5, 20);
        In(world.server(), [&] { purse->ServerAdd(change); });
        gold += change;
      }
      world.Run(std::chrono::duration<double>(random.Range(0, 1)));
      const auto ships = In(world.server(), [&] { return world.server().scene.All<PlayerIdentityOnline>(); });
      ASSERT_LE(std::ranges::count(ships, 5, [](const auto* ship) { return ship->playerId.Get(); }), 1)
          << "seed " << seed << " after " << story;
    }
    world.Run(1s);
    ASSERT_EQ(In(world.server(), [] { return PlayerSaveUtility::LoadLong(5, "Gold"); }), gold)
        << "seed " << seed << ": " << story;
  }
}
