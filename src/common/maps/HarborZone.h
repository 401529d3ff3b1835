// The safe harbour: nobody fights within it, and sunk captains come back there.
#pragma once

#include <optional>

#include "base/Vector.h"
#include "engine/Component.h"

class Object;

class HarborZone {
 public:
  static constexpr int32_t MapNumber = 1, MapLayer = 1;
  static constexpr Vec2 OffsetFromMapMin = {56, 66};
  static constexpr float Radius = 6.0f;

  // Nothing before the world is there.
  static std::optional<Vec2> TryGetPoint();
  // One of many places by that point, so that ships don't lie on one another.
  static std::optional<Vec2> TryGetBerth();
  static bool Contains(int32_t mapNumber, int32_t mapLayer, Vec2 position);
  static bool Contains(const Object& ship);
};
