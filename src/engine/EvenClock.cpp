#include "engine/EvenClock.h"

#include <time.h>

EvenClock::Uptime EvenClock::MachinesUptime() {
  timespec time{};
  clock_gettime(CLOCK_BOOTTIME, &time);
  return std::chrono::duration_cast<Uptime>(std::chrono::seconds(time.tv_sec) +
                                            std::chrono::nanoseconds(time.tv_nsec));
}

void EvenClock::Follow(Uptime now, UtcTime machine) {
  constexpr UtcTime::duration kCorrection = 2s;
  const UtcTime::duration ahead = machine - (boot_ + now);
  const bool isJump = std::chrono::abs(ahead) > kCorrection;
  if (isJump && ahead_ == UtcTime::duration::zero()) aheadSince_ = now;
  if (isJump && now >= begin_ + 10min && now < aheadSince_ + 15min) {
    ahead_ = ahead;
    return;
  }
  standsUntil_ = isJump ? UtcTime::min() : At(now);
  boot_ += ahead;
  ahead_ = {};
}
