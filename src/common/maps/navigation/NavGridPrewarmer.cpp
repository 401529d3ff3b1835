#include "common/maps/navigation/NavGridPrewarmer.h"

#include <map>

#include "base/Log.h"
#include "base/Numbers.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/navigation/SeaNavGrids.h"
#include "engine/Clock.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "net/Network.h"

namespace {

// The hulls that need grids of their own, by radius in thousandths and by what stops them.
std::map<std::pair<int32_t, LayerMask>, float> HullsOfAllTemplates(Scene& scene) {
  std::map<std::pair<int32_t, LayerMask>, float> hulls;
  for (const std::string& name : scene.TemplateNames()) {
    const auto* ship = scene.TemplateSample(name).Get<ShipMovement>();
    if (!ship) continue;
    const ShipRouteSettings route = ship->RouteSettings();
    hulls.emplace(std::pair(RoundHalfEven(route.PlannedRadius() * 1000), route.obstacles),
                  route.PlannedRadius());
  }
  return hulls;
}

}  // namespace

Routine NavGridPrewarmer::Prewarm() {
  const Network& network = Network::Current();
  co_await Until{[&network] { return network.IsServer() && MapGridLayout::Instance(); }};
  if (network.IsClient()) co_return;
  co_await RealSeconds{1};

  const Clock& clock = Clock::Current();
  const double start = clock.RealTime();
  SeaNavGrids& grids = SeaNavGrids::Current();
  const auto hulls = HullsOfAllTemplates(scene());
  std::vector<Rect> maps;
  for (const OnlineSeaMap* map : scene().All<OnlineSeaMap>(Object::Which::All)) {
    maps.push_back(MapGridLayout::Instance()->GetMapBounds(map->mapNumber, map->mapLayer));
  }
  int built = 0;
  for (const Rect& bounds : maps) {
    for (const auto& [key, radius] : hulls) {
      if (!grids.PrewarmAsync(bounds, radius, key.second)) continue;
      ++built;
      co_await NextFrame{};
    }
  }
  const double asked = clock.RealTime();
  co_await Until{[&grids] { return grids.PendingCount() == 0; }};
  LogInfo(
      "[DedicatedServer] Gezinme grid'leri önceden kuruldu: {} grid ({} harita × {} gemi payı), {:.1f} sn "
      "(fizik kısmı {:.0f} ms, kare başına bir grid).",
      built, maps.size(), hulls.size(), clock.RealTime() - start, (asked - start) * 1000);
}
