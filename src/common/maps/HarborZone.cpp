#include "common/maps/HarborZone.h"

#include "common/maps/MapGridLayout.h"

std::optional<Vec2> HarborZone::TryGetPoint() {
  const MapGridLayout* grid = MapGridLayout::Instance();
  if (!grid) return std::nullopt;
  const Rect map = grid->GetMapBounds(MapNumber, MapLayer);
  if (map.Width() < 1) return std::nullopt;
  return map.min + OffsetFromMapMin;
}

bool HarborZone::Contains(int32_t mapNumber, int32_t mapLayer, Vec2 position) {
  if (mapNumber != MapNumber || mapLayer != MapLayer) return false;
  const auto harbor = TryGetPoint();
  return harbor && Distance(*harbor, position) <= Radius;
}
