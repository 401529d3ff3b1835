// A server's wall clock. The machine's own may be wrong for a while: its hardware keeps local time, a time
// service starts late, an operator mistypes. This one goes on evenly with the time since the machine's boot,
// and follows at once only what is corrected by two seconds at most, backwards by standing still. It follows
// any other jump once there has been one for a quarter of an hour, whatever it is by then, and in its own
// first ten minutes at once.
#pragma once

#include <algorithm>

#include "base/Time.h"

class EvenClock {
 public:
  // Since the machine's boot, with the time that it has slept.
  using Uptime = UtcTime::duration;
  static Uptime MachinesUptime();

  EvenClock(Uptime now, UtcTime machine) : begin_(now), boot_(machine - now) {}
  // Once a frame.
  void Follow(Uptime now, UtcTime machine);

  UtcTime At(Uptime now) const { return std::max(standsUntil_, boot_ + now); }
  // How far ahead the machine's clock is while this one does not follow it; else 0.
  UtcTime::duration MachineAhead() const { return ahead_; }

 private:
  Uptime begin_, aheadSince_{};
  UtcTime boot_, standsUntil_ = UtcTime::min();
  UtcTime::duration ahead_{};
};
