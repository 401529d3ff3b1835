/*
 * Orders random routes on a fixed list of maps and measures what BuildShipRoute answers. For each
 * map SurveyRoutes waits until routes can be asked for, lets Survey pick a start and an end, and
 * hands them to Measure, which writes one CSV line and adds to the totals in Kind. Those totals
 * become one row for each map and kind. The random numbers come from one seeded source that runs
 * on from map to map, so a change in how many are drawn shifts all the orders after it.
 */
#include <array>

#include "base/Random.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/WorldBlocker.h"
#include "common/maps/navigation/ShipRoute.h"
#include "game/loadtest/scenarios/V35.h"

namespace {

constexpr const char* kFile = "v35_routes.csv";
constexpr MapGridLayout::MapId kMaps[] = {{6, 2}, {1, 1}, {4, 1}, {8, 2}, {10, 1}, {12, 2}};
// The limit for one map. Many tries give no route, as when the start is blocked or no land is near
// the way.
constexpr int kMostTries = 6000;

// The totals of one kind of order on one map; SurveyRoutes starts new ones for each map.
struct Kind {
  const char* name;
  int wanted, routes = 0, built = 0, detours = 0, landLegs = 0;
  float deviations = 0;
};

Vec2 PlaceIn(Random& random, const Rect& box) {
  // Drawn one after the other in a fixed order, x first, so that the same seed gives the same
  // places.
  const float x = random.Unit(), y = random.Unit();
  return box.min + box.Size() * Vec2{x, y};
}

struct Survey {
  Random random{35};
  Rect map;
  float radius = 1;

  bool IsBlocked(Vec2 place) const { return WorldBlocker::IsBlockedRadius(place, radius); }

  // A straight way that is free, but close to land.
  std::optional<Vec2> PastAnIsland(Vec2 start) {
    const Vec2 direction = PlaceIn(random, {{-1, -1}, {1, 1}});
    const float length = 6 + 16 * random.Unit();
    // Brings the direction to the wanted length of 6 to 22. With direction (0.6, 0.8) and length
    // 14 the end lies (8.4, 11.2) from the start. The 0.01 keeps a direction of almost nothing
    // from dividing by zero.
    const Vec2 end = start + direction * (length / std::max(0.01f, Distance({}, direction)));
    if (!map.Contains(end) || IsBlocked(end)) return std::nullopt;
    if (!SeaGridNav::IsSegmentClear(start, end, [this](Vec2 place) { return IsBlocked(place); }))
      return std::nullopt;
    // Looks at 19 places from 5% to 95% of the way, leaving out both ends. One place with land
    // within the ship's radius plus 1.6 is enough; a way through open water is turned down.
    for (int part = 1; part < 20; ++part) {
      const Vec2 place = start + (end - start) * (static_cast<float>(part) / 20);
      if (WorldBlocker::IsBlockedRadius(place, radius + 1.6f)) return end;
    }
    return std::nullopt;
  }

  // As when a player clicks beside the map: its edge there.
  std::optional<Vec2> BeyondTheMap(Vec2 start) {
    const Rect around = map.Grown(3);
    const int side = random.Whole(0, 4);
    Vec2 place = PlaceIn(random, map);
    (side < 2 ? place.y : place.x) = side == 0   ? around.max.y
                                     : side == 1 ? around.min.y
                                     : side == 2 ? around.max.x
                                                 : around.min.x;
    // The click lies 3 units outside one side, and clamping brings only that coordinate back. On a
    // map whose x ends at 100, a click at x 103 becomes 100, and y stays.
    const Vec2 end = map.Clamp(place);
    if (Distance(start, end) < 5) return std::nullopt;
    return end;
  }
};

// The cross product divided by the length is the distance from the straight line. From (0, 0) to
// (10, 0) a corner at (5, 3) gives |10 * 3 - 0 * 5| / 10 = 3. Corners are enough, since a straight
// leg is never farther from the line than at one of its ends. For a start and end that coincide
// the result is 0.
float FarthestFromLine(Vec2 start, Vec2 end, const Legs& route) {
  const Vec2 way = end - start;
  const float length = Distance(start, end);
  float most = 0;
  for (const Vec2 place : route) {
    const Vec2 from = place - start;
    if (length > 0.001f) most = std::max(most, std::abs(way.x * from.y - way.y * from.x) / length);
  }
  return most;
}

void Measure(Scenario& scenario, std::string_view mapName, Kind& kind, const Rect& map, Vec2 start,
             Vec2 end) {
  Legs route;
  // Only the building of the route lies between the two clock readings, not the measuring or the
  // writing.
  const auto begin = std::chrono::steady_clock::now();
  const bool isBuilt = BuildShipRoute(start, end, map, scenario.Of<ShipMovement>(0).RouteSettings(), route);
  const std::chrono::duration<double, std::milli> passed = std::chrono::steady_clock::now() - begin;
  // Measured against the line to the place where the route really ends, which may differ from the
  // place ordered. An empty route gives 0.
  const float deviation = FarthestFromLine(start, route.empty() ? end : route.back(), route);
  int landLegs = 0;
  std::string points;
  Vec2 from = start;
  for (const Vec2 place : route) {
    // Tests each leg against land itself, without the ship's radius, beginning with the leg from
    // the start to the first place.
    landLegs += SeaGridNav::SegmentHitsSolid(from, place, WorldBlocker::IsBlocked);
    points += fmt::format("{:.2f} {:.2f};", place.x, place.y);
    from = place;
  }
  ++kind.routes;
  kind.built += isBuilt;
  kind.detours += deviation > 2.5f;
  kind.deviations += deviation;
  kind.landLegs += landLegs;
  scenario.AddTo(kFile, fmt::format("{},{},{},{:.2f},{:.2f},{:.2f},{:.2f},{},{},{:.2f},{},{:.1f},{}", mapName,
                                    kind.name, kind.routes, start.x, start.y, end.x, end.y, isBuilt ? 1 : 0,
                                    route.size(), deviation, landLegs, passed.count(), points));
}

}  // namespace

Routine SurveyRoutes(Scenario& scenario) {
  scenario.AddTo(kFile, "map,kind,i,fromx,fromy,tox,toy,built,legs,maxdev,land_legs,ms,points");
  const ShipRouteSettings settings = scenario.Of<ShipMovement>(0).RouteSettings();
  // The ship's own radius, so that starts and ends are judged by the same width as the routes.
  Survey survey{.radius = settings.radius};
  for (const auto& [number, layer] : kMaps) {
    const std::string name = fmt::format("{}/{}", number, layer);
    survey.map = MapGridLayout::Instance()->GetMapBounds(number, layer);
    if (survey.map.Width() < 10) continue;
    // The lambda keeps its own copies of the map and the settings, as it is asked again while the
    // routine is suspended.
    const Until isCharted{
        [map = survey.map, settings] { return IsShipRouteReady(map.min, map.max, map, settings); }};
    co_await isCharted;
    std::array<Kind, 2> kinds = {Kind{"near_island", 60}, Kind{"outside_click", 30}};
    // The 60 ways past islands come first, and only then the 30 orders beyond the map, so the
    // second count alone ends the loop. On a map where 60 can't be found within the tries, the
    // second kind gets none.
    for (int tries = 0; tries < kMostTries && kinds[1].routes < kinds[1].wanted; ++tries) {
      const Vec2 start = PlaceIn(survey.random, survey.map.Grown(-2));
      if (survey.IsBlocked(start)) continue;
      const bool isNear = kinds[0].routes < kinds[0].wanted;
      const auto end = isNear ? survey.PastAnIsland(start) : survey.BeyondTheMap(start);
      if (!end) continue;
      Measure(scenario, name, kinds[isNear ? 0 : 1], survey.map, start, *end);
      // Lets a frame pass after every tenth route, so that the survey doesn't hold up the program
      // in one piece.
      if ((kinds[0].routes + kinds[1].routes) % 10 == 0) co_await NextFrame{};
    }
    for (const Kind& kind : kinds) {
      // Without a route there is no average, and the division below would be by zero.
      if (kind.routes == 0) continue;
      scenario.Row(fmt::format("2_route_{}_{}_{}", number, layer, kind.name),
                   "routes={} built={} detour>2.5u={} avg_maxdev={:.2f} legs_over_land={}", kind.routes,
                   kind.built, kind.detours, kind.deviations / static_cast<float>(kind.routes),
                   kind.landLegs);
    }
  }
}
