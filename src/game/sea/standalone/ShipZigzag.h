// How far a ship that tacks lies beside its course: to one side for so many ticks, then to the other.
#pragma once

#include <algorithm>

#include "base/Numbers.h"
#include "base/Vector.h"

class ShipZigzag {
 public:
  ShipZigzag(float ticksPerHalfCycle, float amplitude, float transitionTicks)
      : ticksPerHalfCycle_(ticksPerHalfCycle), amplitude_(amplitude), transitionTicks_(transitionTicks) {}

  // Once a tick. A ship at half its speed takes twice as long from side to side.
  Vec2 Next(Vec2 direction, float speedRatio) {
    const float tick = std::max(speedRatio, 0.05f);
    gone_ += tick;
    if (gone_ > ticksPerHalfCycle_) {
      gone_ = tick;
      side_ = -side_;
    }
    shift_ = MoveTowards(shift_, side_, 2 * tick / std::max(transitionTicks_, tick));
    return Vec2{-direction.y, direction.x}.Normalized() * (shift_ * amplitude_);
  }

 private:
  float ticksPerHalfCycle_, amplitude_, transitionTicks_;
  float gone_ = 0, side_ = 1, shift_ = 0;
};
