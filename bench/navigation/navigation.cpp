// Surveys the routes of ships on all charts: how long an order takes, whether the ship arrives, whether its
// hull stays off the land, and how its way compares with the shortest one.
//
//   bench_navigation [orders] [seed] [folder for a picture of each map]
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <queue>

#include "MapPicture.h"
#include "base/Format.h"
#include "base/Random.h"
#include "common/content/Catalogues.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/SeaWorld.h"
#include "common/maps/WorldBlocker.h"
#include "common/maps/navigation/SeaNavGrids.h"
#include "common/maps/navigation/ShipRoute.h"
#include "engine/Program.h"
#include "engine/Scene.h"

namespace {

using WallClock = std::chrono::steady_clock;

double MillisecondsSince(WallClock::time_point start) {
  return std::chrono::duration<double, std::milli>(WallClock::now() - start).count();
}

double Quantile(std::vector<double> values, double part) {
  if (values.empty()) return 0;
  const auto at = values.begin() + static_cast<ptrdiff_t>(part * static_cast<double>(values.size() - 1));
  std::nth_element(values.begin(), at, values.end());
  return *at;
}

struct Order {
  const MapDefinition* map;
  Vec2 from, to;
  Legs route;
  bool arrives = false, touchesLand = false;
  double milliseconds = 0, length = 0, shortest = 0;
  double Ratio() const { return shortest > 0 ? length / shortest : 1; }
};

Rect BoundsOf(const MapDefinition& map) {
  return MapGridLayout::Instance()->GetMapBounds(map.mapNumber, map.mapLayer);
}

// The shortest way over water for a hull, found without the planner: over corners of a circle's width around
// land. Every visible pair of corners is an edge.
class ShortestWay {
 public:
  ShortestWay(const Catalogues& catalogues, const MapDefinition& map, float radius) : radius_(radius) {
    const Vec2 corner = BoundsOf(map).min;
    const auto add = [&](const IslandPlacement& island) {
      if (island.mapNumber != map.mapNumber || island.mapLayer != map.mapLayer) return;
      const auto outline = island.Placed(catalogues.islandShapes.Find(island.shape)->outline);
      for (size_t i = 0; i < outline.size(); ++i) {
        const Vec2 before = outline[(i + outline.size() - 1) % outline.size()], at = outline[i],
                   after = outline[(i + 1) % outline.size()];
        if (Cross(at - before, after - at) <= 0) continue;  // no way ever turns at an inner corner
        // The hull goes round the corner on a circle; these points are the corners of a polygon round that.
        const float first = std::atan2(before.x - at.x, at.y - before.y),
                    turn = std::atan2(Cross(at - before, after - at), Dot(at - before, after - at));
        const int steps = 1 + static_cast<int>(turn / 0.3f);
        for (int step = 0; step < steps; ++step) {
          const float half = turn / static_cast<float>(2 * steps),
                      angle = first + half * static_cast<float>(2 * step + 1);
          const Vec2 away = Vec2{std::cos(angle), std::sin(angle)} * ((radius + 0.002f) / std::cos(half));
          const Vec2 point = corner + island.at + at + away;
          if (!WorldBlocker::IsBlockedRadius(point, radius)) corners_.push_back(point);
        }
      }
    };
    for (const auto& island : catalogues.islands) add(island);
    for (const auto& island : *catalogues.scenery) add(island);
    for (size_t a = 0; a < corners_.size(); ++a) {
      edges_.emplace_back();
      for (size_t b = 0; b < a; ++b) {
        if (!Sees(corners_[a], corners_[b])) continue;
        edges_[a].push_back(b);
        edges_[b].push_back(a);
      }
    }
  }

  double Length(Vec2 from, Vec2 to) const {
    if (Sees(from, to)) return Distance(from, to);
    constexpr double kFar = 1e30;
    std::vector<double> known(corners_.size(), kFar), home(corners_.size(), kFar);
    std::priority_queue<std::pair<double, size_t>> open;
    double best = kFar;
    for (size_t i = 0; i < corners_.size(); ++i) {
      if (Sees(corners_[i], to)) home[i] = Distance(corners_[i], to);
      if (!Sees(from, corners_[i])) continue;
      known[i] = Distance(from, corners_[i]);
      open.emplace(-known[i], i);
    }
    while (!open.empty()) {
      const auto [negative, at] = open.top();
      open.pop();
      if (-negative > known[at]) continue;
      if (-negative >= best) break;
      best = std::min(best, known[at] + home[at]);
      for (const size_t next : edges_[at]) {
        const double length = known[at] + Distance(corners_[at], corners_[next]);
        if (length >= known[next]) continue;
        known[next] = length;
        open.emplace(-length, next);
      }
    }
    return best;
  }

 private:
  bool Sees(Vec2 a, Vec2 b) const { return IsDirectLineClear(a, b, radius_, WorldBlocker::BlockedMask()); }

  float radius_;
  std::vector<Vec2> corners_;
  std::vector<std::vector<size_t>> edges_;
};

void Prewarm(const Catalogues& catalogues, const ShipRouteSettings& settings) {
  SeaNavGrids& grids = SeaNavGrids::Current();
  const auto start = WallClock::now();
  std::vector<double> steps;
  for (const MapDefinition& map : *catalogues.maps) {
    const auto step = WallClock::now();
    grids.PrewarmAsync(BoundsOf(map), settings.PlannedRadius(), settings.obstacles);
    steps.push_back(MillisecondsSince(step));
  }
  while (grids.PendingCount() > 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  std::printf("grids: %zu built in %.2f s, one step %.1f ms median, %.1f ms worst\n", steps.size(),
              MillisecondsSince(start) / 1000, Quantile(steps, 0.5), Quantile(steps, 1));
}

void Sail(Order& order, const ShipRouteSettings& settings) {
  // The best of three: what other programs do meanwhile is not the route's fault.
  order.milliseconds = 1e9;
  for (int i = 0; i < 3; ++i) {
    const auto start = WallClock::now();
    order.arrives = BuildShipRoute(order.from, order.to, BoundsOf(*order.map), settings, order.route);
    order.milliseconds = std::min(order.milliseconds, MillisecondsSince(start));
  }
  if (!order.arrives) return;
  order.arrives = Distance(order.route.back(), order.to) < 0.01f;
  Vec2 at = order.from;
  for (const Vec2 next : order.route) {
    order.length += Distance(at, next);
    order.touchesLand |= !IsDirectLineClear(at, next, settings.radius, settings.obstacles);
    at = next;
  }
}

void Report(const char* name, std::vector<Order>& orders) {
  std::vector<double> times, ratios, roundIslands;
  int lost = 0, aground = 0;
  for (const Order& order : orders) {
    times.push_back(order.milliseconds);
    ratios.push_back(order.Ratio());
    if (order.route.size() > 1) roundIslands.push_back(order.milliseconds);
    lost += !order.arrives;
    aground += order.touchesLand;
  }
  std::printf(
      "%-6s %5zu orders, %4zu round islands: %d do not arrive, %d touch land; "
      "ms median %.3f (round islands %.3f), 99 %% %.2f, worst %.2f; way median %.3f, 99 %% %.3f, worst "
      "%.3f\n",
      name, orders.size(), roundIslands.size(), lost, aground, Quantile(times, 0.5),
      Quantile(roundIslands, 0.5), Quantile(times, 0.99), Quantile(times, 1), Quantile(ratios, 0.5),
      Quantile(ratios, 0.99), Quantile(ratios, 1));
}

void Print(const Order& order) {
  const Vec2 corner = BoundsOf(*order.map).min;
  std::printf("  %s (%.2f, %.2f) to (%.2f, %.2f): %.2f ms, %.1f long, shortest %.1f%s%s;",
              order.map->displayName.c_str(), order.from.x - corner.x, order.from.y - corner.y,
              order.to.x - corner.x, order.to.y - corner.y, order.milliseconds, order.length, order.shortest,
              order.arrives ? "" : ", DOES NOT ARRIVE", order.touchesLand ? ", TOUCHES LAND" : "");
  for (const Vec2 point : order.route) std::printf(" (%.2f, %.2f)", point.x - corner.x, point.y - corner.y);
  std::printf("\n");
}

void Draw(const Catalogues& catalogues, const MapDefinition& map, const std::vector<Order>& orders,
          const ShipRouteSettings& settings, const Path& folder) {
  const Rect bounds = BoundsOf(map);
  const SeaNavGrid& grid = *SeaNavGrids::Current().Get(bounds, settings.PlannedRadius(), settings.obstacles);
  MapPicture picture(bounds);
  picture.DrawGrid(grid, grid.PickSafeNode(bounds.Center(), {}));
  const auto draw = [&](const IslandPlacement& island) {
    if (island.mapNumber != map.mapNumber || island.mapLayer != map.mapLayer) return;
    const IslandShape& shape = *catalogues.islandShapes.Find(island.shape);
    auto outline = island.Placed(shape.outline), towers = island.Placed(shape.towers);
    for (Vec2& point : outline) point += bounds.min + island.at;
    for (Vec2& point : towers) point += bounds.min + island.at;
    picture.DrawIsland(outline, island.islandId > 0 ? towers : std::vector<Vec2>());
  };
  for (const auto& island : catalogues.islands) draw(island);
  for (const auto& island : *catalogues.scenery) draw(island);
  int drawn = 0;
  for (const Order& order : orders) {
    if (order.route.size() > 1 && drawn < 30) picture.DrawRoute(order.from, order.route, drawn++);
  }
  picture.DrawCoordinates(*MapGridLayout::Instance()->GetMap(map.mapNumber, map.mapLayer));
  picture.Save(folder / Format("map-{0}-{1}.png", map.mapNumber, map.mapLayer));
}

}  // namespace

int main(int argc, char** argv) {
  const int count = argc > 1 ? std::atoi(argv[1]) : 10'000;
  Program program({.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}, .showsInterface = false});
  const Program::Use use(program);
  const Catalogues& catalogues = Content();
  BuildSeaWorld(program.scene, catalogues);
  program.RunFrame();

  ShipRouteSettings settings;
  settings.obstacles = WorldBlocker::BlockedMask();
  ShipRouteSettings npcSettings = settings;
  npcSettings.isNpc = true;
  Prewarm(catalogues, settings);

  Random random(argc > 2 ? static_cast<uint64_t>(std::atoi(argv[2])) : 7);
  std::vector<Order> all, npcs;
  const int perMap = std::max(1, count / static_cast<int>(catalogues.maps->size()));
  for (const MapDefinition& map : *catalogues.maps) {
    const Rect open = BoundsOf(map).Grown(-1);
    const auto anywhere = [&] {
      while (true) {
        const Vec2 place = {random.Range(open.min.x, open.max.x), random.Range(open.min.y, open.max.y)};
        if (!WorldBlocker::IsBlockedRadius(place, settings.radius)) return place;
      }
    };
    const ShortestWay shortest(catalogues, map, settings.radius);
    std::vector<Order> orders;
    for (int i = 0; i < perMap; ++i) {
      Order order{&map, anywhere(), anywhere()};
      npcs.push_back(order);
      Sail(npcs.back(), npcSettings);
      Sail(order, settings);
      npcs.back().shortest = order.shortest = shortest.Length(order.from, order.to);
      orders.push_back(std::move(order));
    }
    Report(map.displayName.c_str(), orders);
    if (argc > 3) Draw(catalogues, map, orders, settings, argv[3]);
    all.insert(all.end(), orders.begin(), orders.end());
  }
  Report("all", all);
  Report("NPCs", npcs);

  const auto printWorst = [&](const char* title, auto isWorse, auto counts) {
    std::sort(all.begin(), all.end(), isWorse);
    std::printf("%s\n", title);
    for (size_t i = 0; i < std::min<size_t>(10, all.size()) && counts(all[i]); ++i) Print(all[i]);
  };
  printWorst(
      "longest ways:", [](const Order& a, const Order& b) { return a.Ratio() > b.Ratio(); },
      [](const Order&) { return true; });
  printWorst(
      "slowest:", [](const Order& a, const Order& b) { return a.milliseconds > b.milliseconds; },
      [](const Order&) { return true; });
  printWorst(
      "do not arrive:", [](const Order& a, const Order& b) { return a.arrives < b.arrives; },
      [](const Order& order) { return !order.arrives; });
  printWorst(
      "touch land:", [](const Order& a, const Order& b) { return a.touchesLand > b.touchesLand; },
      [](const Order& order) { return order.touchesLand; });
}
