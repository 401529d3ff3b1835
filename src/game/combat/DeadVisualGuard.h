// A sunk captain's ship is out of sight, with name, bars and rings, until it is back at sea.
#pragma once

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class DeadVisualGuard : public Component {
 public:
  // After all who decide how visible a ship is.
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::FollowCamera;

  void OnAfterFrame() override;

 private:
  float sunk_ = 0;  // 1 when nothing is left to see
};
