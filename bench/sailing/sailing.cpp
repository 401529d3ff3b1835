// Sails ships on all charts until each has arrived twice, while now and then a captain thinks of another
// place: what a frame costs with so many at sea, whether every ship arrives, and whether a hull touches land.
//
//   bench_sailing [ships] [seed]
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "base/Random.h"
#include "common/content/Catalogues.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/SeaWorld.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "common/maps/WorldBlocker.h"
#include "common/maps/navigation/SeaNavGrids.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/PlayerStatsOnline.h"
#include "net/MemoryTransport.h"
#include "net/Network.h"

namespace {

constexpr int kOrdersEach = 2;
constexpr float kChangesMind = 0.002f;  // a captain under way, each frame

struct Trip {
  ShipMovement* ship;
  Vec2 target;
  int orders = 0;
  bool touched = false;
};

ShipMovement& AddShip(Program& program, const MapDefinition& map, Vec2 place) {
  ShipMovement* ship = nullptr;
  Object& object = program.scene.Build("Ship", [&](Object& built) {
    built.SetPosition(place);
    built.Add<NetworkIdentity>();
    built.Add<PlayerStatsOnline>();
    built.Add<MapLocationOnline>();
    built.Add<ShipNetworkSync>();
    ship = &built.Add<ShipMovement>();
  });
  Network::Current().Spawn(object);
  object.Get<MapLocationOnline>()->ServerSetMap(map.mapNumber, map.mapLayer);
  return *ship;
}

}  // namespace

int main(int argc, char** argv) {
  const int count = argc > 1 ? std::atoi(argv[1]) : 5000;
  Program program({.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}, .showsInterface = false});
  const Program::Use use(program);
  program.random = std::make_unique<Random>(argc > 2 ? static_cast<uint64_t>(std::atoi(argv[2])) : 7);
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  MemoryNetwork wires;
  Network::Current().StartServer(wires.Listen());
  BuildSeaWorld(program.scene, Content());

  const auto waterOn = [&](const Rect& bounds, float radius) {
    const Rect open = bounds.Grown(-1);
    while (true) {
      const Vec2 place = {program.random->Range(open.min.x, open.max.x),
                          program.random->Range(open.min.y, open.max.y)};
      if (!WorldBlocker::IsBlockedRadius(place, radius)) return place;
    }
  };
  std::vector<Trip> trips;
  const std::vector<MapDefinition>& maps = *Content().maps;
  for (int i = 0; i < count; ++i) {
    const MapDefinition& map = maps[static_cast<size_t>(i) % maps.size()];
    const Rect bounds = MapGridLayout::Instance()->GetMapBounds(map.mapNumber, map.mapLayer);
    trips.push_back({&AddShip(program, map, waterOn(bounds, 0.55f)), {}});
    const ShipRouteSettings route = trips.back().ship->RouteSettings();
    SeaNavGrids::Current().PrewarmAsync(bounds, route.PlannedRadius(), route.obstacles);
  }
  while (SeaNavGrids::Current().PendingCount() > 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));

  const auto order = [&](Trip& trip) {
    trip.target = waterOn(trip.ship->GetMyMapBounds(), 0.55f);
    trip.ship->MoveToWorldServer(trip.target);
  };
  std::vector<double> frames;
  int arrived = 0, touched = 0;
  for (size_t waiting = trips.size(); waiting > 0;) {
    for (Trip& trip : trips) {
      ShipMovement& ship = *trip.ship;
      if (trip.orders > 0 && ship.HasRoute()) {
        constexpr float kRounding = 0.0005f;  // of places in single precision, far from the world's origin
        trip.touched |= WorldBlocker::IsBlockedRadius(ship.basePos, ship.physicsPathCheckRadius - kRounding);
        if (program.random->Chance(kChangesMind)) order(trip);
        continue;
      }
      if (trip.orders > kOrdersEach) continue;
      if (trip.orders > 0) {
        arrived += Distance(ship.basePos, trip.target) < 0.01f;
        touched += std::exchange(trip.touched, false);
      }
      if (++trip.orders > kOrdersEach) {
        --waiting;
        continue;
      }
      order(trip);
    }
    program.clock.Advance(1.0 / 60);
    const auto start = std::chrono::steady_clock::now();
    program.RunFrame();
    const double milliseconds =
        std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    const bool nearlyAllSail = waiting * 20 >= trips.size() * 19;
    if (nearlyAllSail && program.clock.GameTime() > 1) frames.push_back(milliseconds);
    if (program.clock.GameTime() > 900) break;
  }
  std::sort(frames.begin(), frames.end());
  if (!frames.empty()) {  // a few ships may all arrive within the first second
    std::printf("%d ships at sea: a frame costs %.2f ms median, %.2f ms at 99 %%\n", count,
                frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
  }
  std::printf("%d of %d orders arrived, %d hulls touched land\n", arrived, count * kOrdersEach, touched);
}
