#include "common/maps/navigation/ShipRoute.h"

#include "common/maps/navigation/MicroGrid.h"
#include "common/maps/navigation/SeaNavGrids.h"
#include "engine/Physics.h"
#include "engine/Program.h"

namespace {

// Where there is room a ship stays so far off the shore that her sails do not hang over the beach.
constexpr float kBerth = 0.45f;
// Ships without a captain stop anywhere on their way, to fight, and then lie there with any heading.
constexpr float kNpcBerth = 1.1f;

class RouteBuilder {
 public:
  RouteBuilder(Vec2 from, Vec2 destination, const Rect& map, const ShipRouteSettings& settings)
      : from_(from), destination_(destination), map_(map), settings_(settings) {}

  bool BuildSeaGridPath(Legs& route) const {
    const SeaNavGrid* grid = Grid();
    const RouteRequest request = {
        .from = from_,
        .destination = destination_,
        .isBlocked = IsBlocked(grid),
        .isSolid =
            [this](Vec2 place) {
              return Program::Current().physics.OverlapPoint(place, settings_.obstacles) != nullptr;
            },
        .searchBounds = map_,
        .maxSearchNodes = settings_.maxSearchNodes,
        .zigzagTightness = settings_.zigzagTightness,
        .clampBlockedDestinationToNearestFree = settings_.clampBlockedDestinationToNearestFree,
        .grid = grid,
        .preferAnyAngle = !settings_.isNpc,
    };
    if (!SeaGridNav::BuildRoute(request, route)) return false;
    // Places closer to land than the planner goes, but free.
    if (route.back() != destination_ && IsClear(route.back(), destination_)) route.push_back(destination_);
    if (settings_.freeAngleMovement) {
      SmoothPathFreeAngle(route);
      CutCorners(route);
    }
    return true;
  }

  // The ways of ships that do without the sea grid.
  bool BuildServicePath(Legs& route) const {
    const SeaNavGrid* grid = Grid();
    if (!grid) return false;
    const SeaTest isBlocked = IsBlocked(grid);
    std::vector<int32_t> nodes;
    if (!grid->FindPathAnyAngle(grid->PickSafeNode(from_, isBlocked),
                                grid->PickSafeNode(destination_, isBlocked), nodes,
                                SeaNavGrid::ClearanceSafe)) {
      return false;
    }
    route.clear();
    Vec2 last = from_;
    for (const int32_t node : nodes) {
      const Vec2 point = map_.Clamp(grid->NodeToWorld(node));
      if (Distance(last, point) < std::max(0.001f, settings_.serviceWaypointMinDistance)) continue;
      route.push_back(last = point);
    }
    if (!route.empty()) route.back() = MicroGrid::SnapToMicro(destination_, settings_.microCell);
    return true;
  }

  bool BuildSafeFallbackPath(Legs& route) const {
    const MicroGrid grid(settings_.microCell, [this](Vec2 place) {
      return Program::Current().physics.OverlapCircle(place, settings_.radius, settings_.obstacles) !=
             nullptr;
    });
    if (settings_.usePhysicsFallbackPath && settings_.obstacles != 0) {
      if (IsClear(from_, destination_)) {
        route = {destination_};
        return true;
      }
      if (auto path = grid.FindPath(from_, destination_, map_, settings_.maxSearchNodes,
                                    settings_.clampBlockedDestinationToNearestFree)) {
        route = std::move(*path);
        return true;
      }
    }
    if (settings_.usePathService && !settings_.fallbackToMicroPathIfServiceFails) return false;
    route = grid.BuildStaircase(from_, destination_);
    return true;
  }

 private:
  const SeaNavGrid* Grid() const {
    return SeaNavGrids::Current().Get(map_, settings_.PlannedRadius(), settings_.obstacles);
  }
  // Most places lie well off the land; the grid knows that at a glance.
  SeaTest IsBlocked(const SeaNavGrid* grid) const {
    return [this, grid](Vec2 place) {
      return !(grid && grid->IsSafeWorld(place)) &&
             Program::Current().physics.OverlapCircle(place, settings_.PlannedRadius(), settings_.obstacles);
    };
  }
  // `berth` is more water than the hull needs.
  bool IsClear(Vec2 a, Vec2 b, float berth = 0) const {
    return IsDirectLineClear(a, b, settings_.radius + berth, settings_.obstacles);
  }

  float Berth() const { return settings_.isNpc ? kNpcBerth : kBerth; }

  // Leaves out the points that the ship can pass by.
  void SmoothPathFreeAngle(Legs& route) const {
    Legs kept;
    Vec2 from = from_;
    for (size_t i = 0; i < route.size(); ++i) {
      i = FarthestInSight(from, route, i);
      kept.push_back(route[i]);
      from = route[i];
    }
    route = std::move(kept);
  }
  size_t FarthestInSight(Vec2 from, const Legs& route, size_t next) const {
    constexpr size_t kStride = 8;  // the points lie close to each other; the next few are all tried
    const auto search = [&](size_t last, float berth) {
      for (size_t far = last; far > next; far -= std::clamp((far - next) / 4, size_t{1}, kStride)) {
        if (!IsClear(from, route[far], berth)) continue;
        while (far < last && IsClear(from, route[far + 1], berth)) ++far;
        return far;
      }
      return next;
    };
    const size_t far = search(route.size() - 1, 0);
    size_t withBerth = search(far, Berth());
    if (withBerth == next && settings_.isNpc) withBerth = search(far, kBerth);
    return withBerth > next ? withBerth : far;
  }

  // The planner's corners lie where its diagonals met, often far out at sea. The ship leaves each leg as soon
  // as it sees the end of the next one.
  void CutCorners(Legs& route) const {
    constexpr int kRounds = 2;
    for (int round = 0; round < kRounds; ++round) {
      for (size_t i = 0; i + 1 < route.size();) {
        const Vec2 before = i == 0 ? from_ : route[i - 1];
        route[i] = Slide(route[i], before, route[i + 1]);
        route[i] = Slide(route[i], route[i + 1], before);
        if (IsClear(before, route[i + 1], Berth()))
          route.erase(route.begin() + static_cast<ptrdiff_t>(i));
        else
          ++i;
      }
    }
  }
  // From a corner along one of its legs, as far as the end of the other leg stays in sight.
  Vec2 Slide(Vec2 corner, Vec2 along, Vec2 other) const {
    constexpr float kFinest = 0.01f;
    const Vec2 leg = along - corner;
    float share = 0;
    for (float step = 0.5f; step > kFinest; step /= 2) {
      const Vec2 earlier = corner + leg * (share + step);
      if (IsClear(earlier, other, Berth())) share += step;
    }
    return corner + leg * share;
  }

  Vec2 from_, destination_;
  const Rect& map_;
  const ShipRouteSettings& settings_;
};

bool CanGoStraight(Vec2 from, Vec2 destination, const ShipRouteSettings& settings) {
  const float width = settings.radius + (settings.isNpc ? kNpcBerth : 0);
  return settings.freeAngleMovement && IsDirectLineClear(from, destination, width, settings.obstacles);
}

}  // namespace

bool IsDirectLineClear(Vec2 from, Vec2 to, float radius, LayerMask obstacles) {
  const float distance = Distance(from, to);
  return distance < 0.001f ||
         !Program::Current().physics.CircleCast(from, radius, to - from, distance, obstacles);
}

bool IsShipRouteReady(Vec2 from, Vec2 destination, const Rect& mapBounds, const ShipRouteSettings& settings) {
  return SeaNavGrids::Current().IsReady(mapBounds, settings.PlannedRadius(), settings.obstacles) ||
         CanGoStraight(from, destination, settings);
}

bool BuildShipRoute(Vec2 from, Vec2 destination, const Rect& mapBounds, const ShipRouteSettings& settings,
                    Legs& route) {
  if (CanGoStraight(from, destination, settings)) {
    route = {destination};
    return true;
  }
  const RouteBuilder builder(from, destination, mapBounds, settings);
  if (settings.useSeaGridMovement) return builder.BuildSeaGridPath(route);
  const bool asksService = settings.usePathService && (!settings.isNpc || settings.usePathServiceForNpc);
  return (asksService && builder.BuildServicePath(route)) || builder.BuildSafeFallbackPath(route);
}
