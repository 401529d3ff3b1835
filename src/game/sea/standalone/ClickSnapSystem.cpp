#include "game/sea/standalone/ClickSnapSystem.h"

#include <algorithm>

#include "common/maps/OnlineSeaMap.h"
#include "common/maps/navigation/SeaGridNav.h"
#include "engine/Program.h"

void ClickSnapSystem::RegisterObstacles(const std::vector<Collider*>& colliders) {
  obstacles_.insert(obstacles_.end(), colliders.begin(), colliders.end());
}

bool ClickSnapSystem::IsInsideMapBounds(Vec2 place) {
  const OnlineSeaMap* sea = OnlineSeaMap::Instance();
  return !sea || sea->MapBounds().Contains(place);
}

bool ClickSnapSystem::IsValidNavigationPoint(Vec2 place) const {
  Physics& physics = Program::Current().physics;
  if (physics.OverlapPoint(place, obstacleMask)) return false;
  if (obstacles_.empty()) return true;
  return std::ranges::none_of(physics.AllInCircle(place, 0, kAllLayers), [this](const Collider* there) {
    return std::ranges::find(obstacles_, there, &Ref<Collider>::Get) != obstacles_.end();
  });
}

std::optional<Vec2> ClickSnapSystem::GetSnappedPoint(Vec2 clicked) const {
  if (!IsInsideMapBounds(clicked)) return std::nullopt;
  const float farthest = std::max(maxSnapDistance, SeaGridNav::SnapRadius);
  const Vec2i cell = SeaGridNav::WorldToCell(clicked);
  std::optional<Vec2> nearest;
  for (int32_t x = -searchRadius; x <= searchRadius; ++x) {
    for (int32_t y = -searchRadius; y <= searchRadius; ++y) {
      const Vec2 place = SeaGridNav::CellToWorld(cell + Vec2i{x, y});
      const float distance = Distance(clicked, place);
      if (distance > farthest || (nearest && distance >= Distance(clicked, *nearest))) continue;
      if (IsInsideMapBounds(place) && IsValidNavigationPoint(place)) nearest = place;
    }
  }
  return nearest;
}
