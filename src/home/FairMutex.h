// Whoever waits for a std::mutex may be passed by a hundred others, because its last owner is quicker. Here
// all go in the order in which they came.
#pragma once

#include <atomic>

class FairMutex {
 public:
  void lock() {
    const unsigned mine = next_++;
    for (unsigned now = turn_; now != mine; now = turn_) turn_.wait(now);
  }
  void unlock() {
    ++turn_;
    turn_.notify_all();
  }

 private:
  std::atomic<unsigned> turn_ = 0, next_ = 0;
};
