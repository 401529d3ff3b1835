// Days, weeks and months that something counts by, under a clock that may have been wrong for a while.
//
// Who counts by a period keeps the one that he has had last, and asks here whether another has begun since.
// Periods only go forward: a clock that is put back brings none again. One that begins more than a day ahead
// was saved under a wrong clock: it counts as the one in which the clock was put right, and the next one
// begins as usual.
#pragma once

#include "base/Time.h"

class GameCalendar {
 public:
  // On a server. Both are the moments at which the periods begin; the present one has begun.
  static bool HasTurned(UtcTime saved, UtcTime present);
  // Whether what begins then can only come from a wrong clock.
  static bool IsMistake(UtcTime begins);
};
