// The points that a ship has still to sail to.
#pragma once

#include <cstddef>
#include <utility>
#include <vector>

#include "base/Vector.h"

class ShipPathFollower {
 public:
  void SetPath(std::vector<Vec2> points) {
    points_ = std::move(points);
    next_ = 0;
  }
  void Clear() { SetPath({}); }
  bool HasTarget() const { return next_ < points_.size(); }
  Vec2 CurrentTarget() const { return points_[next_]; }
  // To the next point. False when the last one is reached.
  bool Advance() {
    ++next_;
    return HasTarget();
  }

 private:
  std::vector<Vec2> points_;
  size_t next_ = 0;
};
