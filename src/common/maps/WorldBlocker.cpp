#include "common/maps/WorldBlocker.h"

#include "base/Random.h"
#include "engine/Physics.h"
#include "engine/Program.h"
#include "engine/Scene.h"

std::optional<Vec2> FirstOnRings(Vec2 start, int rings, int directions,
                                 const std::function<bool(Vec2)>& isFree) {
  if (isFree(start)) return start;
  for (int ring = 1; ring <= rings; ++ring) {
    for (int i = 0; i < directions; ++i) {
      const float angle = static_cast<float>(i) * 360 / static_cast<float>(directions);
      const Vec2 point = start + Rotate({static_cast<float>(ring) * 0.5f, 0}, angle);
      if (isFree(point)) return point;
    }
  }
  return std::nullopt;
}

LayerMask WorldBlocker::BlockedMask() {
  static const LayerMask islands = MaskOf(Scene::LayerByName("Island"));
  return islands;
}

bool WorldBlocker::IsBlockedRadius(Vec2 position, float radius) {
  return Program::Current().physics.OverlapCircle(position, radius, BlockedMask()) != nullptr;
}

bool WorldBlocker::IsPickupSpotBlocked(Vec2 position, float clearance) {
  return IsBlockedRadius(position, clearance) || IsBlockedRadius(position + Vec2{0, clearance}, clearance);
}

std::optional<Vec2> WorldBlocker::TryFindPickupSpot(const Rect& box, float edgePadding, float clearance,
                                                    int attempts, const SpotTest& isWanted) {
  Random& random = Random::Current();
  const Rect inner = box.Grown(-edgePadding);
  for (int i = 0; i < attempts; ++i) {
    const float x = random.Range(inner.min.x, inner.max.x);
    const Vec2 spot = {x, random.Range(inner.min.y, inner.max.y)};
    if (!IsPickupSpotBlocked(spot, clearance) && (!isWanted || isWanted(spot))) return spot;
  }
  return std::nullopt;
}

Vec2 WorldBlocker::FindPickupSpot(const Rect& box, float edgePadding, float clearance, int attempts,
                                  const SpotTest& isWanted) {
  if (const auto spot = TryFindPickupSpot(box, edgePadding, clearance, attempts, isWanted)) return *spot;
  if (const auto spot = TryFindPickupSpot(box, edgePadding, clearance, 200)) return *spot;
  return GetNearestClearWater(box.Center(), 2 * clearance);
}

Vec2 WorldBlocker::GetNearestClearWater(Vec2 start, float radius) {
  const auto clear =
      FirstOnRings(start, 60, 24, [radius](Vec2 point) { return !IsBlockedRadius(point, radius); });
  return clear ? *clear : GetNearestWater(start);
}

std::optional<Vec2> WorldBlocker::TryGetNearestWater(Vec2 start) {
  return FirstOnRings(start, 50, 36, IsWater);
}
