// The swell of the sea, by which ships rise, pitch and roll: sharp-crested waves that come in groups. A place
// has the same waves for everyone who looks at the same time. None while the water's look has none.
#pragma once

#include <optional>

#include "base/Vector.h"

class SeaWaveField {
 public:
  struct Wave {
    float height = 0;  // in units, 0 in the deepest trough
    Vec2 slope;        // how it rises along x and y
  };
  static std::optional<Wave> Sample(Vec2 place);
};
