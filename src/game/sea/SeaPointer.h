// Where the player points at the sea in this frame, with the mouse or with one finger. What touches the
// interface does not count.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "base/Vector.h"

class SeaPointer {
 public:
  static const SeaPointer& Current();

  Vec2 at;  // in pixels
  // A finger clicks a moment after it came, or when it leaves: two of them zoom, and never steer.
  bool isClicked = false, isRightClick = false;
  bool isHeld = false;
  bool isOverSea = true;  // one that is held may pass over the interface
  // Two fingers on the water: how far apart they are, and how much more than in the last frame.
  struct Pinch {
    float distance, change;
  };
  std::optional<Pinch> pinch;

 private:
  struct Touch {
    int finger;
    double since;
    bool isSpent;  // it has clicked, zoomed or closed something
  };
  void Follow();
  void FollowMouse();
  void FollowFingers();

  std::vector<Touch> touches_;
  int64_t frame_ = -1;
};
