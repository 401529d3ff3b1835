#include "game/sea/ships/ShipRemoteFollower.h"

#include <algorithm>

#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/sea/ships/ShipLocalPrediction.h"

namespace {

constexpr float kNearEnough = 0.25f;
// Forwards a ship hurries, the more the further it has to go, the own one at most by one and a half times its
// speed. Backwards it may only slow down, or drift at rest.
constexpr float kHurryPerSecond = 2, kMostHurry = 1.5f, kSlowDown = 0.5f, kDriftBack = 0.6f;
// A lost packet holds up the news for so long; then the ship waits. Two in a row take twice the time.
constexpr double kLongestSilence = 0.6;
constexpr float kLongestStall = 1.2f;

}  // namespace

void ShipRemoteFollower::OnCreate() {
  movement_ = Sibling<ShipMovement>();
  looks_ = Sibling<ShipNetworkSync>();
  prediction_ = Sibling<ShipLocalPrediction>();
}

void ShipRemoteFollower::OnAfterFrame() {
  // On a host the ship itself is there.
  if (movement_->IsServer() || !movement_->IsClient()) return;
  const Clock& clock = Clock::Current();
  const Vec2 server = movement_->basePos;
  const float speed = movement_->GetMoveSpeed();
  if (!std::exchange(isPlaced_, true)) shown_ = lastServerPlace_ = server;
  if (Distance(server, lastServerPlace_) > 1e-4f) {
    lastServerPlace_ = server;
    lastServerChange_ = clock.RealTime();
  }
  if (prediction_ && prediction_->IsSailing()) {
    shown_ = object().position().Flat();
    return;
  }
  const Vec2 heading = looks_->isMoving ? looks_->dir->Normalized() : Vec2{};
  const double silence = clock.RealTime() - lastServerChange_;
  if (silence <= kLongestSilence) shown_ += heading * (speed * clock.FrameStep());
  const auto sailedOn = static_cast<float>(std::min(silence, kLongestSilence)) * speed;
  const Vec2 place = server + heading * sailedOn;
  // What is further off than a stalled line explains was put there by the server. The own ship does not drift
  // that far once it lies still.
  const bool isOwnAtRest = movement_->IsOwner() && !looks_->isMoving;
  if (Distance(shown_, place) > (isOwnAtRest ? 2 : 1 + speed * kLongestStall)) shown_ = place;
  Approach(place, looks_->isMoving ? speed * kSlowDown : kDriftBack);
  object().SetPosition({shown_ + looks_->side.Get(), object().position().z});
}

void ShipRemoteFollower::Approach(Vec2 place, float speedBack) {
  const Vec2 way = place - shown_;
  const float distance = way.Length();
  if (distance <= kNearEnough) return;
  const bool isAhead = Dot(way, looks_->dir.Get()) >= 0;
  float hurry = distance * kHurryPerSecond;
  if (movement_->IsOwner()) hurry = std::min(hurry, movement_->GetMoveSpeed() * kMostHurry);
  const float speed = isAhead ? std::max(hurry, speedBack) : speedBack;
  shown_ = MoveTowards(shown_, place, speed * Clock::Current().FrameStep());
}
