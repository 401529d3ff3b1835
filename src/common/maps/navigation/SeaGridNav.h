// Finds the way of a ship across a map. Ships sail along the four diagonals of the map, so a route is a list
// of corners whose legs run along (1, 1), (1, -1), (-1, 1) or (-1, -1); it never holds the ship's own
// position.
//
// BuildRoute answers move orders; the rest are its building blocks, of which some serve steering and clicks
// too. Nothing here keeps state: land is asked for through the caller's tests, and a missing test never says
// no.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "base/Vector.h"

class SeaNavGrid;

using SeaTest = std::function<bool(Vec2)>;
inline bool Blocked(const SeaTest& isBlocked, Vec2 point) {
  return isBlocked && isBlocked(point);
}
using Legs = std::vector<Vec2>;

struct RouteRequest {
  Vec2 from, destination;
  SeaTest isBlocked;  // a ship may not be here; asked often, so the caller remembers its answers
  SeaTest isSolid;    // inside a collider
  Rect searchBounds;
  int32_t maxSearchNodes = 0;
  int32_t zigzagTightness = 1;
  bool clampBlockedDestinationToNearestFree = true;
  const SeaNavGrid* grid = nullptr;  // without one only the ways that need none are tried
  bool preferAnyAngle = false;       // keep to the straight line and hug the islands on it: players' ships
};

class SeaGridNav {
 public:
  // Cells and nodes are two lattices from the world's origin; cell (i, j) is node (2i, 2j).
  static constexpr float CellSize = 0.73f;
  static constexpr float HalfCell = 0.365f;
  static constexpr float SnapRadius = 0.6205f;

  // False, with an empty route, when no way was found. A destination that cannot be reached gives a route to
  // the nearest point that can. A ship on land gets a free point beside it first.
  [[nodiscard]] static bool BuildRoute(const RouteRequest& request, Legs& route);

  static Vec2i WorldToCell(Vec2 world);
  static Vec2 CellToWorld(Vec2i cell) { return Vec2(cell) * CellSize; }
  static Vec2i WorldToNode(Vec2 world);
  static Vec2 NodeToWorld(Vec2i node) { return Vec2(node) * HalfCell; }
  // The diagonal unit vector closest to a direction.
  static Vec2 NearestAxisDir(Vec2 direction);

  // `a` itself is not tested.
  static bool IsSegmentClear(Vec2 a, Vec2 b, const SeaTest& isBlocked);
  static bool SegmentHitsSolid(Vec2 a, Vec2 b, const SeaTest& isSolid);
  static bool IsSameDirection(Vec2 a, Vec2 b);

  // Four ways to join two points. All but the first clear their list, and leave it empty when they fail.
  // One corner: appends one or two points. `align` picks the first leg, or the last one.
  static bool TryAppendExact45(Vec2 from, Vec2 to, Legs& legs, const SeaTest& isBlocked, Vec2 align,
                               bool alignFirstLeg);
  // A diagonal run, then a zigzag along the axis that remains.
  static bool BuildGridPath(Vec2 from, Vec2 to, const SeaTest& isBlocked, Legs& legs,
                            int32_t zigzagTightness);
  // A staircase that stays by the straight line.
  static bool BuildLinePath(Vec2 from, Vec2 to, const SeaTest& isBlocked, Legs& legs,
                            int32_t zigzagTightness);
  // The first of the three that works, without corners far from the straight line.
  static bool TryConnect(Vec2 from, Vec2 to, const SeaTest& isBlocked, int32_t zigzagTightness, Legs& legs);
  // Joins a chain of points with as few connections as it takes.
  static void SmoothPolyline(Vec2 start, const Legs& points, const SeaTest& isBlocked,
                             int32_t zigzagTightness, Legs& legs);

  // The way of players' ships: along the straight line, and round the islands on it by the grid.
  static bool TryAnyAngleRoute(const SeaNavGrid& grid, Vec2 from, Vec2 destination, const SeaTest& isBlocked,
                               int32_t zigzagTightness, Legs& legs);
  // Diagonal steps along a polyline that is free at one of the grid's clearance levels.
  static bool TrackPolyline(const SeaNavGrid& grid, const Legs& polyline, const SeaTest& isBlocked,
                            int32_t zigzagTightness, Legs& legs);

  static bool TryFindNearestFreeWorld(Vec2 start, const SeaTest& isBlocked, Vec2& result, float maxRadius);
  // Ends a route exactly at its target, with diagonal legs that do not turn back.
  static void AppendFinalApproach(Legs& route, Vec2 ship, Vec2 target, const SeaTest& isBlocked);
};
