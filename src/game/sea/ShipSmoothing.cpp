#include "game/sea/ShipSmoothing.h"

#include <algorithm>

#include "engine/Program.h"
#include "game/maps/ShipMovement.h"
#include "game/maps/ShipNetworkSync.h"
#include "net/Network.h"

namespace {

constexpr float kDeadzone = 0.25f, kHardSnap = 2;
// Times the ship's own speed: at rest it may hurry, under way it must still be seen to go forwards.
constexpr float kCatchUpAtRest = 1.5f, kCatchUpUnderWay = 0.5f;
constexpr double kLongestSilence = 0.2;

}  // namespace

void ShipSmoothing::OnCreate() {
  movement_ = object().Get<ShipMovement>();
  looks_ = object().Get<ShipNetworkSync>();
}

void ShipSmoothing::SetOffTowards(Vec2 target) {
  if (movement_->IsServer()) return;
  guess_ = (target - shown_).Normalized();
  target_ = target;
  hasTarget_ = true;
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

float ShipSmoothing::SecondsBehind() const {
  const double silence = std::min(Program::Current().clock.RealTime() - lastServerChange_, kLongestSilence);
  // The own ship set off when the player clicked, a whole round trip before the server's was heard to.
  return static_cast<float>(movement_->IsOwner() ? silence + Network::Current().roundTripTime() : silence);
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
  const bool isUnderWay = heading.SquaredLength() > 0;
  // A silent line holds every ship, and the own one waits where the player sent it.
  const bool isSilent = looks_->isMoving && clock.RealTime() - lastServerChange_ > kLongestSilence;
  const bool hasArrived = hasTarget_ && looks_->isMoving && Distance(shown_, target_) <= speed * step;
  if (!isSilent && !hasArrived) shown_ += heading * (speed * step);

  const Vec2 serverNow = looks_->isMoving ? server + heading * (speed * SecondsBehind()) : server;
  const float error = Distance(shown_, serverNow);
  if (error > kHardSnap) {
    shown_ = serverNow;
    hasTarget_ = false;
  } else if (error > kDeadzone && !isSilent && !hasArrived && guessTimeLeft_ <= 0) {
    const float catchUp = std::max(0.1f, speed * (isUnderWay ? kCatchUpUnderWay : kCatchUpAtRest));
    shown_ = MoveTowards(shown_, serverNow, catchUp * step);
  }
  if (movement_->IsOwner()) shown_ = movement_->GetMyMapBounds().Clamp(shown_);
  object().SetPosition({shown_ + looks_->side.Get(), object().position().z});
}
