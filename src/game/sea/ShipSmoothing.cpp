#include "game/sea/ShipSmoothing.h"

#include <algorithm>

#include "engine/Program.h"
#include "game/maps/ShipMovement.h"
#include "game/maps/ShipNetworkSync.h"

namespace {

constexpr float kDeadzone = 0.25f, kHardSnap = 2;
constexpr float kCatchUp = 1.5f;  // times the ship's own speed
constexpr double kLongestSilence = 0.2;

}  // namespace

void ShipSmoothing::OnCreate() {
  movement_ = object().Get<ShipMovement>();
  looks_ = object().Get<ShipNetworkSync>();
}

void ShipSmoothing::SetOffTowards(Vec2 target) {
  if (movement_->IsServer()) return;
  guess_ = (target - shown_).Normalized();
  guessTimeLeft_ = 0.5f;
}

Vec2 ShipSmoothing::ShownHeading(float step) {
  if (looks_->isMoving) {
    guessTimeLeft_ = 0;
    return looks_->dir->Normalized();
  }
  if (guessTimeLeft_ <= 0) return {};
  guessTimeLeft_ -= step;
  return guess_;
}

void ShipSmoothing::OnAfterFrame() {
  // On a host the ship itself is there.
  if (movement_->IsServer() || !movement_->IsClient()) return;
  const Clock& clock = Program::Current().clock;
  const Vec2 server = movement_->basePos;
  if (!std::exchange(isPlaced_, true)) shown_ = lastServerPlace_ = server;
  if ((server - lastServerPlace_).SquaredLength() > 1e-8f) {
    lastServerPlace_ = server;
    lastServerChange_ = clock.RealTime();
  }
  const float step = clock.FrameStep(), speed = movement_->GetMoveSpeed();
  const Vec2 heading = ShownHeading(step);
  // The own ship does not sail on into the unknown when the line is silent.
  const bool holds = movement_->IsOwner() && looks_->isMoving && clock.RealTime() - lastServerChange_ > kLongestSilence;
  if (!holds) {
    shown_ += heading * (speed * step);
    const float error = Distance(shown_, server);
    if (error > kHardSnap) shown_ = server;
    else if (error > kDeadzone) shown_ = MoveTowards(shown_, server, std::max(0.1f, speed * kCatchUp) * step);
  }
  object().SetPosition({shown_ + looks_->side.Get(), object().position().z});
}
