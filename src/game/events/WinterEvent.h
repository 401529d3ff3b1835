// From December to the 10th of January by the players' clocks: snow falls, winter's own ships sail, and the
// chests hold a little more.
#pragma once

#include "base/Time.h"

class WinterEvent {
 public:
  static bool IsActive();
  static bool IsActive(UtcTime time);
};
