#include "game/sea/ShipRemoteFollower.h"

#include <algorithm>

#include "engine/Program.h"
#include "game/maps/ShipMovement.h"
#include "game/maps/ShipNetworkSync.h"
#include "game/sea/ShipLocalPrediction.h"

namespace {

constexpr float kDeadzone = 0.25f, kHardSnap = 2;
// Times the ship's own speed: at rest it may hurry, under way it must still be seen to go forwards.
constexpr float kCatchUpAtRest = 1.5f, kCatchUpUnderWay = 0.5f;
constexpr float kDriftBack = 0.6f;       // units a second: as if on the waves
constexpr double kLongestSilence = 0.6;  // a lost packet's time; then the line is down, and the ship waits

}  // namespace

void ShipRemoteFollower::OnCreate() {
  movement_ = object().Get<ShipMovement>();
  looks_ = object().Get<ShipNetworkSync>();
  prediction_ = object().Get<ShipLocalPrediction>();
}

void ShipRemoteFollower::OnAfterFrame() {
  // On a host the ship itself is there.
  if (movement_->IsServer() || !movement_->IsClient()) return;
  const Clock& clock = Program::Current().clock;
  const Vec2 server = movement_->basePos;
  if (!std::exchange(isPlaced_, true)) shown_ = server;
  if ((server - lastServerPlace_).SquaredLength() > 1e-8f) {
    lastServerPlace_ = server;
    lastServerChange_ = clock.RealTime();
  }
  if (prediction_ && prediction_->IsSailing()) {
    shown_ = object().position().Flat();
    return;
  }
  const float way = movement_->GetMoveSpeed() * clock.FrameStep();
  const Vec2 heading = looks_->isMoving ? looks_->dir->Normalized() : Vec2{};
  const double silence = clock.RealTime() - lastServerChange_;
  if (silence <= kLongestSilence) shown_ += heading * way;
  const auto behind = static_cast<float>(std::min(silence, kLongestSilence));
  Approach(server + heading * (movement_->GetMoveSpeed() * behind), heading, way);
  object().SetPosition({shown_ + looks_->side.Get(), object().position().z});
}

void ShipRemoteFollower::Approach(Vec2 place, Vec2 heading, float way) {
  const float error = Distance(shown_, place);
  if (error > kHardSnap) shown_ = place;
  if (error <= kDeadzone || error > kHardSnap) return;
  const float step = Program::Current().clock.FrameStep();
  float most = std::max(0.1f * step, way * kCatchUpUnderWay);
  if (heading == Vec2{}) {
    const bool isAstern = Dot(place - shown_, looks_->dir.Get()) < 0;
    most = isAstern ? kDriftBack * step : std::max(0.1f * step, way * kCatchUpAtRest);
  }
  shown_ = MoveTowards(shown_, place, most);
}
