#include "common/maps/navigation/MicroGrid.h"

#include <array>
#include <cstdlib>

#include "base/Numbers.h"
#include "common/maps/IsoGridBridge.h"
#include "common/maps/navigation/Lattice.h"

namespace {

constexpr std::array<Vec2i, 8> kSteps = {Vec2i{1, 0}, {-1, 0}, {0, 1},  {0, -1},
                                         {1, 1},      {1, -1}, {-1, 1}, {-1, -1}};

}  // namespace

Vec2 MicroGrid::SnapToMicro(Vec2 place, float cell) {
  if (const IsoGridBridge* tiles = IsoGridBridge::Instance()) return tiles->SnapWorldToTileCenter(place);
  return MicroGrid(cell, {}).MicroCellToWorld(MicroGrid(cell, {}).WorldToMicroCell(place));
}

Vec2i MicroGrid::WorldToMicroCell(Vec2 world) const {
  return {RoundHalfEven(world.x / cell_), RoundHalfEven(world.y / cell_)};
}

std::optional<Legs> MicroGrid::FindPath(Vec2 from, Vec2 to, const Rect& map, int32_t maxNodes,
                                        bool mayMoveGoal) const {
  constexpr Vec2i kMargin = {2, 2};
  const Vec2i low = WorldToMicroCell(map.min) - kMargin, high = WorldToMicroCell(map.max) + kMargin;
  const auto isFree = [&](Vec2i point) {
    return point.x >= low.x && point.y >= low.y && point.x <= high.x && point.y <= high.y &&
           !IsBlocked(point);
  };
  constexpr int kRings = 80;
  const auto start = FirstOnSquares(WorldToMicroCell(from), kRings, isFree);
  const auto goal = FirstOnSquares(WorldToMicroCell(to), mayMoveGoal ? kRings : 0, isFree);
  if (!start || !goal) return std::nullopt;
  if (*start == *goal) return Legs();

  const auto path = FindLatticePath(
      *start, *goal, kSteps, std::max(1000, maxNodes), [&](Vec2i at) { return LengthOf(*goal - at); },
      [&](const PathNode& node, Vec2i step) {
        const bool turns = node.position != *start && step != node.cameFrom;
        return LengthOf(step) + (turns ? 1 : 0);
      },
      [&](Vec2i at, Vec2i next) {
        const bool isDiagonal = next.x != at.x && next.y != at.y;
        return isFree(next) && !(isDiagonal && (IsBlocked({next.x, at.y}) || IsBlocked({at.x, next.y})));
      });
  if (path.empty()) return std::nullopt;

  // The first point of each straight run, and the goal.
  Legs legs;
  Vec2i before = *start, run;
  for (const Vec2i point : path) {
    if (point - before != run || point == *goal) legs.push_back(MicroCellToWorld(point));
    run = point - before;
    before = point;
  }
  return legs;
}

Legs MicroGrid::BuildStaircase(Vec2 from, Vec2 to) const {
  Legs legs;
  const Vec2i goal = WorldToMicroCell(to);
  for (Vec2i at = WorldToMicroCell(from); at != goal;) {
    at = at + Vec2i{(goal.x > at.x) - (goal.x < at.x), (goal.y > at.y) - (goal.y < at.y)};
    legs.push_back(MicroCellToWorld(at));
  }
  if (!legs.empty()) legs.back() = SnapToMicro(to, cell_);
  return legs;
}
