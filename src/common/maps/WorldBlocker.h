// Where islands are, for everything that is put on the water.
#pragma once

#include <functional>

#include "engine/Physics.h"

// The first free place on circles half a unit apart, each walked counter-clockwise from the right; `start`
// itself when it is free.
std::optional<Vec2> FirstOnRings(Vec2 start, int rings, int directions,
                                 const std::function<bool(Vec2)>& isFree);

class WorldBlocker {
 public:
  static constexpr float ShipClearance = 1.0f;
  static constexpr float PickupClearance = 1.5f;
  static LayerMask BlockedMask();

  static bool IsBlocked(Vec2 position) { return IsBlockedRadius(position, 0); }
  static bool IsBlockedRadius(Vec2 position, float radius);
  static bool IsWater(Vec2 position) { return !IsBlocked(position); }
  // Loot is drawn standing up, so the water above it counts too.
  static bool IsPickupSpotBlocked(Vec2 position, float clearance);

  // A free spot for loot by chance: nothing when no attempt finds one that `isWanted` accepts as well.
  using SpotTest = std::function<bool(Vec2)>;
  static std::optional<Vec2> TryFindPickupSpot(const Rect& box, float edgePadding, float clearance,
                                               int attempts, const SpotTest& isWanted = {});
  // The same, but gives up `isWanted` first and chance after that.
  static Vec2 FindPickupSpot(const Rect& box, float edgePadding, float clearance, int attempts,
                             const SpotTest& isWanted = {});

  // The nearest place with that much water around it, or the nearest water when there is none.
  static Vec2 GetNearestClearWater(Vec2 start, float radius);
  static std::optional<Vec2> TryGetNearestWater(Vec2 start);
  static Vec2 GetNearestWater(Vec2 start) { return TryGetNearestWater(start).value_or(start); }
};
