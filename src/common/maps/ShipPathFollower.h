// The points that a ship has still to sail to, and the straight leg that it is on.
//
// Where a ship is on a leg is reckoned from the leg's start. Steps added to one another would carry the
// rounding of each, always to the same side: a hundredth of a unit on a long leg, and a hull touches the cape
// that it was to clear.
#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

#include "base/Vector.h"

class ShipPathFollower {
 public:
  void SetPath(std::vector<Vec2> points) {
    points_ = std::move(points);
    next_ = 0;
    isOnLeg_ = false;
  }
  void Clear() { SetPath({}); }
  bool HasTarget() const { return next_ < points_.size(); }
  Vec2 CurrentTarget() const { return points_[next_]; }
  // To the next point. False when the last one is reached.
  bool Advance() {
    ++next_;
    isOnLeg_ = false;
    return HasTarget();
  }

  // A ship at `place` heads for the target: on the leg that it is on already, or on a new one from there.
  void Steer(Vec2 place) {
    if (isOnLeg_ && place == place_) return;
    const Vec2 way = CurrentTarget() - place;
    start_ = place_ = place;
    length_ = way.Length();
    heading_ = length_ > 0 ? way / length_ : Vec2{};
    gone_ = 0;
    isOnLeg_ = true;
  }
  Vec2 Heading() const { return heading_; }
  float Left() const { return length_ - gone_; }
  // Straight on, at most up to the target.
  Vec2 Go(float way) {
    gone_ += way;
    place_ = gone_ < length_ ? start_ + heading_ * gone_ : CurrentTarget();
    return place_;
  }

  // That far along the legs. The heading is the last one, or none when the ship did not move.
  struct Progress {
    Vec2 place, heading;
  };
  Progress Follow(Vec2 place, float way) {
    constexpr int kMostPoints = 128;
    Progress progress{place, {}};
    for (int i = 0; i < kMostPoints && way > 0.0001f && HasTarget(); ++i) {
      Steer(progress.place);
      if (Left() <= kReached) {
        Advance();
        continue;
      }
      const float step = std::min(way, Left());
      progress = {Go(step), Heading()};
      way -= step;
    }
    return progress;
  }

  static constexpr float kReached = 0.001f;

 private:
  std::vector<Vec2> points_;
  size_t next_ = 0;

  bool isOnLeg_ = false;
  Vec2 start_, heading_, place_;
  float length_ = 0, gone_ = 0;
};
