#include "common/maps/navigation/ShipRoute.h"

#include <gmock/gmock.h>

#include "base/Log.h"
#include "common/maps/navigation/SeaNavGrids.h"
#include "engine/Physics.h"
#include "engine/Program.h"
#include "engine/Scene.h"

namespace {

class ShipRoute : public testing::Test {
 protected:
  ShipRoute() { settings.obstacles = MaskOf(1); }

  void AddIsland(std::vector<Vec2> outline) {
    program.scene.Build("Island", [&](Object& island) {
      island.SetLayer(1);
      island.Add<PolygonCollider>(std::move(outline));
    });
  }
  void AddBox(Rect box) { AddIsland({box.min, {box.max.x, box.min.y}, box.max, {box.min.x, box.max.y}}); }

  // Every leg in order, each checked for land.
  Legs Sail(Vec2 from, Vec2 to) {
    Legs route;
    EXPECT_TRUE(BuildShipRoute(from, to, map, settings, route));
    Vec2 at = from;
    for (const Vec2 next : route) {
      EXPECT_TRUE(IsDirectLineClear(at, next, settings.radius, settings.obstacles))
          << next.x << ", " << next.y;
      at = next;
    }
    return route;
  }
  static float Length(Vec2 from, const Legs& route) {
    float length = 0;
    for (const Vec2 next : route) {
      length += Distance(from, next);
      from = next;
    }
    return length;
  }

  Program program{{}};
  Program::Use use{program};
  Rect map{{0, 0}, {40, 40}};
  ShipRouteSettings settings;
};

TEST_F(ShipRoute, IsStraightOverOpenWater) {
  AddBox({{10, 10}, {14, 14}});
  EXPECT_THAT(Sail({2, 2}, {2, 30}), testing::ElementsAre(Vec2{2, 30}));
}

TEST_F(ShipRoute, GoesRoundIslandsForAnyShip) {
  AddBox({{18, 10}, {22, 26}});
  for (const bool isNpc : {false, true}) {
    for (const bool freeAngle : {false, true}) {
      settings.isNpc = isNpc;
      settings.freeAngleMovement = freeAngle;
      const Legs route = Sail({5, 20}, {35, 20});
      EXPECT_EQ(route.back(), (Vec2{35, 20}));
      EXPECT_LT(Length({5, 20}, route), freeAngle ? 36 : 50);
    }
  }
}

// They may stop anywhere to fight, and long hulls would lie over the beach.
TEST_F(ShipRoute, LeadsShipsWithoutACaptainWellPastABeach) {
  AddBox({{18, 10}, {22, 26}});
  const Vec2 from = {16.8f, 3}, to = {16.8f, 35};
  EXPECT_EQ(Sail(from, to).size(), 1u) << "a captain sails where he likes";
  settings.isNpc = true;
  Vec2 at = from;
  for (const Vec2 next : Sail(from, to)) {
    EXPECT_TRUE(IsDirectLineClear(at, next, 1.4f, settings.obstacles)) << next.x << ", " << next.y;
    at = next;
  }
  EXPECT_EQ(at, to);
}

TEST_F(ShipRoute, DoesNotCallAtTheBayOnTheWay) {
  AddIsland(
      {{10, 5}, {30, 5}, {30, 8}, {13, 8}, {13, 30}, {30, 30}, {30, 33}, {10, 33}});  // open to the right
  EXPECT_LT(Length({5, 20}, Sail({5, 20}, {20, 38})), 30);
}

TEST_F(ShipRoute, LeavesNoCornerFarOutAtSea) {
  AddBox({{14, 14}, {22, 22}});
  const Vec2 from = {4, 26}, to = {30, 6};
  const float shortest = Distance(from, {13.36f, 13.36f}) + Distance({13.36f, 13.36f}, to);
  EXPECT_LT(Length(from, Sail(from, to)), shortest * 1.01f);
}

TEST_F(ShipRoute, DoesWithoutTheSeaGrid) {
  AddBox({{18, 10}, {22, 26}});
  settings.useSeaGridMovement = false;
  for (const bool usePathService : {true, false}) {
    settings.usePathService = usePathService;
    Legs route;
    ASSERT_TRUE(BuildShipRoute({5, 20}, {35.1f, 20}, map, settings, route));
    EXPECT_EQ(route.back(), (Vec2{35, 20})) << "on the micro grid";
    EXPECT_LT(Length({5, 20}, route), 36.5f);
  }
}

TEST_F(ShipRoute, WithoutTheSeaGridAShipMayBeToldNotToLook) {
  for (const Rect wall :
       {Rect{{2, 2}, {30, 4}}, {{2, 28}, {30, 30}}, {{2, 4}, {4, 28}}, {{28, 4}, {30, 28}}}) {
    AddBox(wall);
  }
  settings.useSeaGridMovement = false;
  Legs route;
  EXPECT_FALSE(BuildShipRoute({8, 20}, {36, 20}, map, settings, route)) << "a closed ring";
  settings.fallbackToMicroPathIfServiceFails = true;
  ASSERT_TRUE(BuildShipRoute({8, 20}, {36, 20}, map, settings, route));
  EXPECT_EQ(route.size(), 56u);
}

TEST_F(ShipRoute, EndsBesideLandForAnOrderOntoIt) {
  AddBox({{18, 10}, {22, 26}});
  const Vec2 end = Sail({5, 20}, {21, 18}).back();
  EXPECT_LT(Distance(end, {21, 18}), 2.5f);
  EXPECT_FALSE(program.physics.OverlapCircle(end, settings.radius, settings.obstacles));
}

TEST_F(ShipRoute, EndsWhereTheWaterEnds) {
  for (const Rect& wall :
       {Rect{{20, 10}, {30, 11}}, {{20, 19}, {30, 20}}, {{20, 10}, {21, 20}}, {{29, 10}, {30, 20}}}) {
    AddBox(wall);
  }
  const Vec2 end = Sail({5, 15}, {23, 15}).back();
  EXPECT_NEAR(end.x, 19.4f, 0.5f) << "outside, at the wall nearest to the lake";
}

TEST_F(ShipRoute, BringsAShipOffTheLand) {
  AddBox({{18, 10}, {22, 26}});
  Legs route;
  ASSERT_TRUE(BuildShipRoute({17.8f, 20}, {35, 20}, map, settings, route));
  EXPECT_EQ(route.back(), (Vec2{35, 20}));
  EXPECT_LT(route.front().x, 17.8f);
}

TEST_F(ShipRoute, UsesGridsThatWereBuiltAhead) {
  AddBox({{18, 10}, {22, 26}});
  SeaNavGrids& grids = SeaNavGrids::Current();
  EXPECT_TRUE(grids.PrewarmAsync(map, 0.585f, settings.obstacles));
  EXPECT_FALSE(grids.PrewarmAsync(map, 0.5854f, settings.obstacles)) << "the same to a thousandth";
  const SeaNavGrid* ahead = grids.Get(map, 0.585f, settings.obstacles);
  ASSERT_TRUE(ahead);
  EXPECT_EQ(grids.PendingCount(), 0);

  const Rect small{{0, 0}, {1, 1}};
  const SeaNavGrid* first = grids.Get(small, 0.5f, settings.obstacles);
  for (int i = 0; i < SeaNavGrids::MaxCachedGrids; ++i) {
    EXPECT_EQ(grids.Get(small, 0.5f, settings.obstacles), first) << "in use";
    ASSERT_TRUE(grids.Get(small, 1 + static_cast<float>(i), settings.obstacles));
  }
  EXPECT_EQ(grids.Get(map, 0.585f, settings.obstacles), ahead) << "stays";
  EXPECT_FALSE(grids.Get({{0, 0}, {1, 0}}, 0.5f, settings.obstacles));

  grids.DropAllBut(map);
  EXPECT_EQ(grids.Get(map, 0.585f, settings.obstacles), ahead);
  EXPECT_TRUE(grids.PrewarmAsync(small, 1, settings.obstacles)) << "has to be built anew";
}

}  // namespace
