// Shows a sea of its own from a fixed side. It follows its target until the player drags the water away with
// the middle or the right button; Space returns to the target. Stands beside a Camera.
#pragma once

#include <string_view>

#include "engine/Object.h"

class IsometricCamera : public Component {
 public:
  Ref<Object> target;
  float orthographicSize = 12, zoomMin = 6, zoomMax = 25;
  float pitch = 50, yaw = 45;  // in degrees: downwards, and about the vertical
  Vec2 panLimit = {200, 200};  // around the origin, where the middle of the view stays
  std::string_view recenterKey = "Space";

  void SnapToTarget();

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  void Drag();

  class Camera* camera_ = nullptr;
  Vec2 focus_;
  bool isFollowing_ = true, isDragging_ = false;
  Vec2 lastMouse_;
};
