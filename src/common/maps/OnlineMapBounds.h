// The sea that the player is on, for displays that do not ask which map it is.
#pragma once

#include <string>

#include "base/Vector.h"

struct OnlineMapBounds {
  // A hundred by a hundred units round the origin before there is a sea.
  static Rect Bounds();
  static Vec2 ClampWorldPoint(Vec2 point) { return Bounds().Clamp(point); }
  // "07/BE", or "--/--" before there is a sea.
  static std::string GetCoordinateText(Vec2 point);
};
