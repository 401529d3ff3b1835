// For scenarios that play through days: the server's wall clock says so from now on.
#pragma once

#include <stdexcept>

#include "engine/Clock.h"

inline void SetTestDate(UtcTime now) {
  Clock& clock = Clock::Current();
  if (!clock.IsTurnedByHand())
    throw std::runtime_error(
        "this scenario turns the date; build/dev/scenario plays it on a clock of its own");
  clock.SetUtc(now);
}
