#include "common/maps/HarborZone.h"

#include "base/Random.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Object.h"

std::optional<Vec2> HarborZone::TryGetPoint() {
  const MapGridLayout* grid = MapGridLayout::Instance();
  if (!grid) return std::nullopt;
  const Rect map = grid->GetMapBounds(MapNumber, MapLayer);
  if (map.Width() < 1) return std::nullopt;
  return map.min + OffsetFromMapMin;
}

std::optional<Vec2> HarborZone::TryGetBerth() {
  constexpr float kRoad = 2.4f;
  const auto harbor = TryGetPoint();
  if (!harbor) return std::nullopt;
  return *harbor + Random::Current().InUnitDisc() * kRoad;
}

bool HarborZone::Contains(int32_t mapNumber, int32_t mapLayer, Vec2 position) {
  if (mapNumber != MapNumber || mapLayer != MapLayer) return false;
  const auto harbor = TryGetPoint();
  return harbor && Distance(*harbor, position) <= Radius;
}

bool HarborZone::Contains(const Object& ship) {
  const auto* location = ship.Get<MapLocationOnline>();
  return location && Contains(location->mapNumber, location->mapLayer, ship.position().Flat());
}
