// The one distance of combat, for captains and for all who fire at them: cannons, harpoons, thrown items,
// boarding, ally repair. The sea is seen at an angle, so a step up the screen counts for more than one across
// it. In range means Distance() ≤ range.
#pragma once

#include <cmath>

#include "base/Vector.h"

struct CombatRange {
  static constexpr float VerticalScale = 0.7f;
  static constexpr float LongestGuns = 15;  // no cannon has more

  static float Distance(Vec2 from, Vec2 to) {
    const float x = to.x - from.x;
    const float y = (to.y - from.y) / VerticalScale;
    return std::sqrt(x * x + y * y);
  }
};
