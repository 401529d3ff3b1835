// What the calling thread has computed until now: on a busy machine it takes longer, and that is no fault of
// what is measured.
#pragma once

#include <ctime>

inline double ThreadMilliseconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}
