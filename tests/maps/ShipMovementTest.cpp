#include "common/maps/ShipMovement.h"

#include <gtest/gtest.h>

#include <limits>

#include "base/Log.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/ShipNetworkSync.h"
#include "common/maps/navigation/NavGridPrewarmer.h"
#include "common/maps/navigation/SeaNavGrids.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerFreezeEffectOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "net/MemoryTransport.h"
#include "net/Network.h"

namespace {

class ShipMovementTest : public testing::Test {
 protected:
  ShipMovementTest() {
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    Network::Current().StartServer(wires.Listen());
    program.scene.Add("Grid").Add<MapGridLayout>();
  }

  ShipMovement& AddShip(Vec2 place, bool isNpc = false) {
    ShipMovement* ship = nullptr;
    Object& object = Scene::Current().Build("Ship", [&](Object& built) {
      built.SetPosition(place);
      built.Add<NetworkIdentity>();
      built.Add<MapLocationOnline>();
      built.Add<ShipNetworkSync>();
      built.Add<PlayerFreezeEffectOnline>();
      if (!isNpc) {
        built.Add<PlayerStatsOnline>();
        built.Add<PlayerShipProfileOnline>();
      }
      ship = &built.Add<ShipMovement>();
      ship->isNpc = isNpc;
    });
    Network::Current().Spawn(object);
    object.Get<MapLocationOnline>()->ServerSetMap(1, 1);
    return *ship;
  }
  void AddIsland(Vec2 center, float radius) {
    Scene::Current().Build("Island", [&](Object& island) {
      island.SetLayer(Scene::LayerByName("Island"));
      island.SetPosition(center);
      island.Add<CircleCollider>(radius);
    });
  }
  void Run(double seconds) {
    for (double time = 0; time < seconds - 1e-6; time += 0.02) {
      Clock::Current().Advance(0.02);
      Program::Current().RunFrame();
    }
  }

  Program program{{}};
  Program::Use use{program};
  MemoryNetwork wires;
};

TEST_F(ShipMovementTest, SailsRoundAnIslandAndStops) {
  AddIsland({30, 20}, 5);
  ShipMovement& ship = AddShip({20, 20});
  ship.MoveToWorldServer({40, 20});
  float closest = 100;
  for (int i = 0; i < 100; ++i) {
    Run(0.1);
    closest = std::min(closest, Distance(ship.basePos, {30, 20}));
    EXPECT_TRUE(ship.IsMoving() || ship.basePos == Vec2(40, 20));
  }
  EXPECT_EQ(*ship.basePos.operator->(), Vec2(40, 20));
  EXPECT_GE(closest, 5.55f) << "the hull has its water";
  EXPECT_FALSE(ship.IsMoving());
  EXPECT_EQ(ship.object().position().Flat(), Vec2(40, 20));
}

// There a ship sails in every step, because a player sees the ship itself.
TEST_F(ShipMovementTest, TakesTheSameWayAsOnAHost) {
  const auto sail = [this] {
    AddIsland({30, 20}, 5);
    ShipMovement& ship = AddShip({20, 20});
    std::vector<Vec2> way;
    for (const Vec2 target : {Vec2{40, 22}, Vec2{25, 40}}) {
      ship.MoveToWorldServer(target);
      for (int step = 0; step < 400; ++step) {
        Run(0.02);
        way.push_back(ship.basePos);
      }
    }
    EXPECT_EQ(way.back(), Vec2(25, 40));
    return way;
  };
  const std::vector<Vec2> way = sail();
  Program host{{}};
  const Program::Use useHost{host};
  host.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  Network::Current().StartHost();
  host.scene.Add("Grid").Add<MapGridLayout>();
  const std::vector<Vec2> hostsWay = sail();
  constexpr int kAtOnce = 5;
  for (size_t i = kAtOnce; i + kAtOnce < way.size(); ++i) {
    const auto isSame = [&](Vec2 place) { return Distance(place, way[i]) < 0.001f; };
    const auto now = hostsWay.begin() + static_cast<ptrdiff_t>(i);
    EXPECT_TRUE(std::any_of(now - kAtOnce, now + kAtOnce, isSame)) << "step " << i;
  }
}

TEST_F(ShipMovementTest, LiesInWaterWhereAnIslandHasRisen) {
  AddIsland({30, 20}, 5);
  ShipMovement& ship = AddShip({60, 20});
  ship.ServerPlaceOnMap(1, 1, {32, 20});
  EXPECT_GE(Distance(ship.basePos, {30, 20}), 5.85f) << "with its whole hull";
  const Vec2 closeToShore = {35.91f, 20};
  ship.ServerPlaceOnMap(1, 1, closeToShore);
  EXPECT_EQ(*ship.basePos.operator->(), closeToShore) << "left alone";
}

TEST_F(ShipMovementTest, KeepsToTheLineOfALongLeg) {
  ShipMovement& ship = AddShip({1, 1});
  ship.ServerPlaceOnMap(12, 2, {400.1f, 662.3f});
  const Vec2 start = ship.basePos, end = {527, 783.7f}, way = (end - start).Normalized();
  ship.MoveToWorldServer(end);
  Run(0.1);  // comes about
  float farthest = 0;
  for (int i = 0; i < 51; ++i) {
    Run(1);
    farthest = std::max(farthest, std::abs(Cross(way, ship.basePos.Get() - start)));
  }
  EXPECT_EQ(*ship.basePos.operator->(), end);
  EXPECT_LT(farthest, 0.0005f);
}

TEST_F(ShipMovementTest, SailsAsFastAsItsBonusesSay) {
  ShipMovement& ship = AddShip({20, 20});
  EXPECT_FLOAT_EQ(ship.GetMoveSpeed(), 3.5f);
  ship.MoveToWorldServer({100, 20});
  Run(1);  // comes about
  const float start = ship.basePos->x;
  Run(2);
  EXPECT_NEAR(ship.basePos->x, start + 7, 0.01f);

  ship.castleDamagedSpeedBonus = 100;
  ship.flatSpeedBonus = 20;
  EXPECT_FLOAT_EQ(ship.GetMoveSpeed(), 3.85f);
  ship.hpPenaltyMultiplier = 0.5f;
  EXPECT_FLOAT_EQ(ship.GetMoveSpeed(), 3.5f * 1.6f * 0.5f);
  ship.flatSpeedBonus = -500;
  ship.speedMultiplier = 0.01f;
  ship.trophySpeedMultiplier = 9;
  EXPECT_FLOAT_EQ(ship.GetMoveSpeed(), 3.5f * 0.1f * 0.5f * 1.5f);
}

TEST_F(ShipMovementTest, HearsOnlyFitOrders) {
  AddIsland({30, 20}, 5);
  ShipMovement& ship = AddShip({20, 20});
  const auto obeys = [&](Vec3 order) {
    ship.StopNow();
    Run(1);  // lets the ship hear again
    ship.CmdMoveToWorld(order);
    Run(0.1);
    return ship.IsMoving();
  };
  constexpr float kNoNumber = std::numeric_limits<float>::quiet_NaN();
  EXPECT_TRUE(obeys({20, 30, kNoNumber}));
  EXPECT_FALSE(obeys({kNoNumber, 30}));
  EXPECT_FALSE(obeys({30, 20})) << "onto land";
  EXPECT_TRUE(obeys({-500, 20})) << "to the edge of the map";
  ship.object().Get<PlayerStatsOnline>()->isDead = true;
  EXPECT_FALSE(obeys({20, 30}));
  ship.object().Get<PlayerStatsOnline>()->isDead = false;

  ASSERT_TRUE(obeys({20, 100}));
  ship.object().Get<PlayerFreezeEffectOnline>()->ServerApplyFreeze(0.1f);
  Run(0.2);
  EXPECT_FALSE(ship.IsMoving()) << "ice ends the way for good";
}

TEST_F(ShipMovementTest, HearsFiveOrdersASecondAndThenTheLatest) {
  ShipMovement& ship = AddShip({20, 20});
  std::vector<float> heard;
  ShipMovement::Ordered().Subscribe(ship, [&](ShipMovement&, Vec2 target) { heard.push_back(target.x); });
  const auto order = [&ship] {
    for (float x = 31; x < 40; ++x) ship.CmdMoveToWorld({x, 20});
  };
  order();
  Run(0.1);
  EXPECT_EQ(heard, (std::vector<float>{31, 32, 33, 34, 35}));
  Run(0.5);
  EXPECT_EQ(heard.size(), 6u);
  EXPECT_EQ(heard.back(), 39);
  order();
  ship.StopNow();
  Run(0.5);
  EXPECT_FALSE(ship.HasRoute()) << "who has stopped lies still";
  ServerAuditLog::Filter throttled;
  throttled.kind = "move.throttled";
  EXPECT_EQ(ServerAuditLog::Current().Latest(10, throttled).size(), 1u) << "reported once in ten seconds";
}

TEST_F(ShipMovementTest, SleepsWithoutCaptainsNear) {
  ShipMovement &npc = AddShip({20, 20}, true), &player = AddShip({120, 20});
  npc.MoveToWorldServer({20, 100});
  Run(1);
  EXPECT_TRUE(npc.IsPerfAsleep());
  EXPECT_EQ(npc.basePos->y, 20);
  player.ForceSetPosition({100, 20});
  Run(3);
  EXPECT_FALSE(npc.IsPerfAsleep());
  EXPECT_GT(npc.basePos->y, 26);
  player.object().Get<MapLocationOnline>()->ServerSetMap(2, 1);
  Run(1);
  EXPECT_TRUE(npc.IsPerfAsleep()) << "nobody is on the map";
}

TEST_F(ShipMovementTest, FindsItsGridBuiltAhead) {
  for (const char* name : {"Sloop", "Brig"}) {
    program.scene.RegisterTemplate(name, [](Object& ship) { ship.Add<ShipMovement>(); });
  }
  program.scene.Add("Map").Add<OnlineSeaMap>();
  program.scene.Add("Prewarmer").Add<NavGridPrewarmer>();
  const LogRecorder log;
  Run(1.1);
  const ShipRouteSettings route = AddShip({20, 20}).RouteSettings();
  EXPECT_FALSE(
      SeaNavGrids::Current().PrewarmAsync({{0, 0}, {132, 132}}, route.PlannedRadius(), route.obstacles));
  SeaNavGrids::Current().Get({{0, 0}, {132, 132}}, route.PlannedRadius(),
                             route.obstacles);  // waits for the worker
  Run(0.1);
  EXPECT_TRUE(log.Has("1 grid (1 harita × 1 gemi payı)"));
}

TEST_F(ShipMovementTest, ShowsWhereItHeads) {
  ShipMovement& ship = AddShip({20, 20});
  const auto& looks = *ship.object().Get<ShipNetworkSync>();
  const std::pair<Vec2, Vec2> facings[] = {
      {{0.01f, 0}, {0, -1}}, {{1, 0.4f}, {1, 0}}, {{1, 0.5f}, {1, 1}}, {{-1, -9}, {0, -1}}};
  for (const auto& [direction, shown] : facings) {
    ship.SetFacingOnly(direction);
    EXPECT_EQ(*looks.dir.operator->(), shown);
  }
  ship.MoveToWorldServer({20, 30});  // behind it: a ship comes about at once
  Run(0.08);
  EXPECT_GT(looks.dir->y, 0.99f);
  ship.MoveToWorldServer({30, ship.basePos->y});
  Run(0.08);
  EXPECT_GT(looks.dir->y, 0.7f) << "a quarter turn takes its time";
  Run(0.3);
  EXPECT_GT(looks.dir->x, 0.99f);
}

}  // namespace
