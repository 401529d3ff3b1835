#include "common/maps/navigation/SeaGridNav.h"

#include <gmock/gmock.h>

#include "base/Random.h"
#include "common/maps/navigation/SeaNavGrid.h"

namespace {

using testing::ElementsAre;

SeaTest Inside(Rect land) {
  return [land](Vec2 point) { return land.Contains(point); };
}

std::vector<Vec2> LegsFrom(Vec2 start, const Legs& corners) {
  std::vector<Vec2> legs;
  for (const Vec2 corner : corners) {
    legs.push_back(corner - start);
    start = corner;
  }
  return legs;
}

TEST(SeaGridNav, GoesRoundACornerOnTheClearSide) {
  const Vec2 from{0, 0}, to{4, 2};  // legs of 3 along (1, 1) and of 1 along (1, -1)
  const Vec2 longFirst{3, 3}, shortFirst{1, -1};
  const struct {
    Vec2 align;
    bool alignFirstLeg;
    SeaTest isBlocked;
    std::vector<Vec2> corners;
  } cases[] = {
      {{}, true, {}, {longFirst, to}},
      {{1, -1}, true, {}, {shortFirst, to}},
      {{1, -1}, false, {}, {longFirst, to}},
      {{}, true, Inside({{2, 2}, {3.5f, 3.5f}}), {shortFirst, to}},
      {{}, true, Inside({{-1, -1}, {5, 1}}), {}},
      {{}, true, Inside({{3.9f, 1.9f}, {4.1f, 2.1f}}), {}},
  };
  for (const auto& test : cases) {
    Legs legs;
    EXPECT_EQ(SeaGridNav::TryAppendExact45(from, to, legs, test.isBlocked, test.align, test.alignFirstLeg),
              !test.corners.empty());
    EXPECT_EQ(legs, test.corners);
  }
}

TEST(SeaGridNav, ZigzagsAlongAnAxis) {
  Legs legs;
  ASSERT_TRUE(SeaGridNav::BuildGridPath({}, {1.46f, 0}, {}, legs, 1));
  const Vec2 up{0.365f, 0.365f}, down{0.365f, -0.365f};
  EXPECT_THAT(LegsFrom({}, legs), ElementsAre(up, down, up, down));

  ASSERT_TRUE(SeaGridNav::BuildLinePath({}, {7.3f, 0}, {}, legs, 2));
  for (size_t i = 1; i < legs.size(); ++i) EXPECT_NE(legs[i].y > 0, legs[i - 1].y > 0) << "stays by the line";
  EXPECT_EQ(legs.back(), (Vec2{7.3f, 0}));

  EXPECT_FALSE(SeaGridNav::BuildLinePath({}, {7.3f, 0}, Inside({{3, -1}, {4, 1}}), legs, 1));
  EXPECT_TRUE(legs.empty());
}

TEST(SeaGridNav, RefusesConnectionsFarFromTheLine) {
  Legs legs;
  const SeaTest onTheLine = Inside({{1.5f, 0.8f}, {3, 2.5f}});
  ASSERT_TRUE(SeaGridNav::TryAppendExact45({}, {5, 2}, legs, onTheLine, {}, true));
  EXPECT_FALSE(SeaGridNav::TryConnect({}, {5, 2}, onTheLine, 1, legs)) << "that corner lies two units off";
  EXPECT_TRUE(SeaGridNav::TryConnect({}, {2.5f, 1}, Inside({{1, 0.3f}, {1.4f, 0.6f}}), 1, legs));
}

// Water of 12 x 12 units with islands.
class SeaNavGridTest : public testing::Test {
 protected:
  static SolidPiece Circle(Vec2 center, float radius) { return {{center}, 1, radius}; }
  // Two triangles.
  static std::vector<SolidPiece> Box(Vec2 min, Vec2 max) {
    return {{{min, Vec2{max.x, min.y}, max}, 3, 0}, {{min, max, Vec2{min.x, max.y}}, 3, 0}};
  }
  SeaNavGrid Grid(const std::vector<SolidPiece>& land) {
    SeaNavGrid grid(map, 0.5f, memory);
    grid.Build(land);
    return grid;
  }
  static int32_t NodeAt(const SeaNavGrid& grid, Vec2 world) { return grid.PickNode(world, {}, -1); }

  Rect map{{100, 200}, {112, 212}};
  SeaSearchMemory memory;
};

TEST_F(SeaNavGridTest, MeasuresTheDistanceFromLandAndEdge) {
  const SeaNavGrid grid = Grid({Circle({106, 206}, 2)});
  const auto clearanceAt = [&](Vec2 world) { return grid.Clearance(NodeAt(grid, world)); };
  EXPECT_EQ(grid.Clearance(0), 1);
  EXPECT_EQ(clearanceAt(grid.NodeToWorld(3 + 7 * grid.Width())), 4);
  EXPECT_FALSE(grid.IsClearWorld({106 + 2.4f, 206}, 1)) << "the hull touches";
  EXPECT_TRUE(grid.IsClearWorld({106 + 2.6f, 206}, 1));
  EXPECT_FALSE(grid.IsClearWorld({106 + 2.6f, 206}, SeaNavGrid::ClearanceRoomy));
  EXPECT_FALSE(SeaNavGrid::Fits({{0, 0}, {12, 0}}));
  EXPECT_FALSE(SeaNavGrid::Fits({{0, 0}, {300, 300}}));
}

TEST_F(SeaNavGridTest, PicksOnlyPointsThatTheShipReachesStraight) {
  auto land = Box({100, 205.9f}, {112, 206.1f});  // a wall from edge to edge
  const SeaNavGrid grid = Grid(land);
  const SeaTest wall = Inside({{100, 205.4f}, {112, 206.6f}});
  const int32_t below = grid.PickSafeNode({103, 205.2f}, wall),
                above = grid.PickSafeNode({103, 206.8f}, wall);
  EXPECT_LT(grid.NodeToWorld(below).y, 205.4f);
  EXPECT_GT(grid.NodeToWorld(above).y, 206.6f);
  EXPECT_FALSE(grid.SameComponentAt(below, above, SeaNavGrid::ClearanceSafe));
  EXPECT_EQ(grid.PickNode({103, 206}, wall, -1), -1);
  for (const int parity : {0, 1}) EXPECT_EQ(grid.ParityOf(grid.PickNode({103, 202}, {}, parity)), parity);

  const int32_t closest = grid.ClosestReachableNode({103, 211}, below);
  EXPECT_TRUE(grid.SameComponent(closest, below));
  EXPECT_NEAR(grid.NodeToWorld(closest).y, 205.4f, 0.3f);
}

TEST_F(SeaNavGridTest, DiagonalPathsKeepToFreePoints) {
  const SeaNavGrid grid = Grid({Circle({106, 206}, 2.5f)});
  const int32_t start = NodeAt(grid, {101, 206});
  const int32_t goal = grid.PickNode({111, 206}, {}, grid.ParityOf(start));
  std::vector<int32_t> path;
  ASSERT_TRUE(grid.FindPath(start, goal, 250'000, path));
  for (size_t i = 1; i < path.size(); ++i) {
    EXPECT_TRUE(grid.IsFree(path[i]));
    EXPECT_EQ(std::abs(path[i] % grid.Width() - path[i - 1] % grid.Width()), 1);
    EXPECT_EQ(std::abs(path[i] / grid.Width() - path[i - 1] / grid.Width()), 1);
  }
  EXPECT_FALSE(grid.FindPath(start, start + 1, 250'000, path)) << "no diagonal way changes parity";
  EXPECT_FALSE(grid.FindPath(start, goal, 10, path));
  EXPECT_TRUE(path.empty());
}

// The search over corners against one over all points.
TEST_F(SeaNavGridTest, AnyAnglePathsAreShortest) {
  Random random(3);
  for (int round = 0; round < 12; ++round) {
    std::vector<SolidPiece> land;
    for (int i = 0; i < 9; ++i) {
      land.push_back(Circle(map.min + Vec2{random.Range(0, 12), random.Range(0, 12)}, random.Range(0, 1)));
      const Vec2 corner = map.min + Vec2{random.Range(0, 10), random.Range(0, 10)};
      for (const SolidPiece& piece : Box(corner, corner + Vec2{random.Range(0.1f, 2), 0.1f}))
        land.push_back(piece);
    }
    const SeaNavGrid grid = Grid(land);
    const int width = grid.Width();
    for (const int level : {SeaNavGrid::ClearanceSafe, SeaNavGrid::ClearanceRoomy}) {
      const auto anyPoint = [&] {
        while (true) {
          const int32_t point = random.Whole(0, width * grid.Height());
          if (grid.NodeOk(point, level)) return point;
        }
      };
      const int32_t start = anyPoint();
      // Costs of all points from the start, by relaxing until nothing changes.
      std::vector<int32_t> cost(static_cast<size_t>(width * grid.Height()), INT32_MAX);
      const auto costOf = [&](int32_t point) -> int32_t& { return cost[static_cast<size_t>(point)]; };
      costOf(start) = 0;
      for (std::vector<int32_t> changed = {start}, next; !changed.empty(); changed.swap(next), next.clear()) {
        for (const int32_t point : changed) {
          for (const int dx : {-1, 0, 1}) {
            for (const int dy : {-width, 0, width}) {
              const int32_t to = point + dx + dy, step = dx != 0 && dy != 0 ? 14 : 10;
              if (!grid.NodeOk(to, level) || !grid.NodeOk(point + dx, level) ||
                  !grid.NodeOk(point + dy, level))
                continue;
              if (costOf(point) + step >= costOf(to)) continue;
              costOf(to) = costOf(point) + step;
              next.push_back(to);
            }
          }
        }
      }
      for (int i = 0; i < 40; ++i) {
        const int32_t goal = anyPoint();
        std::vector<int32_t> path;
        ASSERT_EQ(grid.FindPathAnyAngle(start, goal, path, level), costOf(goal) != INT32_MAX);
        if (path.empty()) continue;
        ASSERT_EQ(path.front(), start);
        ASSERT_EQ(path.back(), goal);
        int32_t length = 0;
        for (size_t at = 1; at < path.size(); ++at) {
          ASSERT_TRUE(grid.NodeOk(path[at], level));
          const int way = std::abs(path[at] - path[at - 1]);
          length += way == 1 || way == width ? 10 : 14;
        }
        ASSERT_EQ(length, costOf(goal)) << "round " << round << ", level " << level;
      }
    }
  }
}

}  // namespace
