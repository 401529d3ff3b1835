/*
 * Finds a ship's way in up to three steps: a straight line if it may turn freely and nothing is in
 * the way, else a search by SeaGridNav, and after that a smoothing pass. The search keeps the
 * planned radius from obstacles, while the line tests use the plain radius.
 */
#include "game/maps/navigation/ShipRoute.h"

#include "engine/Program.h"
#include "game/maps/navigation/SeaNavGrids.h"

namespace {

// Leaves out the points that the ship can pass by.
void SmoothPathFreeAngle(Vec2 from, Legs& route, const ShipRouteSettings& settings) {
  Legs kept;
  for (size_t i = 0; i < route.size(); ++i) {
    // Looks from the far end back, so that the first hit skips the most. With points A, B, C, D
    // and only C in sight of the start, C and D are kept. If nothing farther is in sight, the next
    // point stays without a test, so the last one is never lost.
    for (size_t far = route.size() - 1; far > i; --far) {
      if (!IsDirectLineClear(from, route[far], settings.radius, settings.obstacles)) continue;
      i = far;
      break;
    }
    kept.push_back(route[i]);
    from = route[i];
  }
  route = std::move(kept);
}

}  // namespace

bool IsDirectLineClear(Vec2 from, Vec2 to, float radius, LayerMask obstacles) {
  const float distance = Distance(from, to);
  // Two points this close give no usable direction for a cast.
  return distance < 0.001f ||
         !Program::Current().physics.CircleCast(from, radius, to - from, distance, obstacles);
}

bool BuildShipRoute(Vec2 from, Vec2 destination, const Rect& mapBounds, const ShipRouteSettings& settings,
                    Legs& route) {
  if (settings.freeAngleMovement &&
      IsDirectLineClear(from, destination, settings.radius, settings.obstacles)) {
    route = {destination};
    return true;
  }
  Physics& physics = Program::Current().physics;
  const SeaNavGrid* grid =
      SeaNavGrids::Current().Get(mapBounds, settings.PlannedRadius(), settings.obstacles);
  const RouteRequest request = {
      .from = from,
      .destination = destination,
      // Most places lie well off the land; the grid knows that at a glance.
      .isBlocked =
          [&](Vec2 place) {
            // The circle test runs only where the grid does not say yes, and everywhere if there
            // is no grid.
            return !(grid && grid->IsSafeWorld(place)) &&
                   physics.OverlapCircle(place, settings.PlannedRadius(), settings.obstacles) != nullptr;
          },
      .isSolid = [&](Vec2 place) { return physics.OverlapPoint(place, settings.obstacles) != nullptr; },
      .searchBounds = mapBounds,
      .maxSearchNodes = settings.maxSearchNodes,
      .zigzagTightness = settings.zigzagTightness,
      .clampBlockedDestinationToNearestFree = settings.clampBlockedDestinationToNearestFree,
      .grid = grid,
      .preferAnyAngle = !settings.isNpc,
  };
  if (!SeaGridNav::BuildRoute(request, route)) return false;
  // Places closer to land than the planner goes, but free.
  if (route.back() != destination &&
      IsDirectLineClear(route.back(), destination, settings.radius, settings.obstacles)) {
    route.push_back(destination);
  }
  // Comes after the destination was added, so that it too can be reached by a shortcut.
  if (settings.freeAngleMovement) SmoothPathFreeAngle(from, route, settings);
  return true;
}
