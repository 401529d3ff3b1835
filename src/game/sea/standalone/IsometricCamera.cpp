#include "game/sea/standalone/IsometricCamera.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "render/Camera.h"

namespace {

constexpr float kZoomStep = 1.5f;                                // for a notch of the wheel
constexpr float kZoomRate = 2 / 0.08f, kFollowRate = 2 / 0.15f;  // a second
constexpr float kFlattest = 0.05f;

}  // namespace

void IsometricCamera::OnCreate() {
  camera_ = &object().GetOrAdd<Camera>();
  focus_ = object().position().Flat();
}

void IsometricCamera::SnapToTarget() {
  if (!target) return;
  isFollowing_ = true;
  focus_ = target->position().Flat();
}

void IsometricCamera::OnAfterFrame() {
  const Input& input = Input::Current();
  const float step = Clock::Current().FrameStep();
  orthographicSize =
      std::clamp(orthographicSize - input.wheel * kZoomStep, zoomMin, std::max(zoomMin, zoomMax));
  camera_->size += (orthographicSize - camera_->size) * Approach(kZoomRate, step);
  camera_->groundHeight = std::max(std::sin(pitch * std::numbers::pi_v<float> / 180), kFlattest);
  camera_->groundTurn = yaw;
  Drag();
  if (input.WentDown(recenterKey) && !input.isTyping) SnapToTarget();
  if (isFollowing_ && target) focus_ += (target->position().Flat() - focus_) * Approach(kFollowRate, step);
  const Vec2 reach = panLimit / 2;
  focus_ = {std::clamp(focus_.x, -reach.x, reach.x), std::clamp(focus_.y, -reach.y, reach.y)};
  object().SetPosition({focus_, object().position().z});
}

// The water that was grabbed stays below the pointer.
void IsometricCamera::Drag() {
  const Input& input = Input::Current();
  const bool isHeld = input.IsButtonHeld(1) || input.IsButtonHeld(2);
  const Vec2 before = std::exchange(lastMouse_, input.mouse);
  if (!std::exchange(isDragging_, isHeld) || !isHeld || before == input.mouse) return;
  isFollowing_ = false;
  focus_ += camera_->ToGround(before) - camera_->ToGround(input.mouse);
}
