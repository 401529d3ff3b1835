// The server's steps along a ship's way.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Random.h"
#include "common/maps/MapContents.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "net/Network.h"

namespace {

constexpr float kStep = 0.02f;  // seconds between two calls of OnFixedStep
constexpr float kRadians = std::numbers::pi_v<float> / 180;

float AngleOf(Vec2 direction) {
  return std::atan2(direction.y, direction.x) / kRadians;
}

// From one angle to another the short way round, in degrees above -180 up to 180.
float AngleBetween(float from, float to) {
  const float turn = to - from;
  const float rest = std::clamp(turn - 360 * std::floor(turn / 360), 0.0f, 360.0f);
  return rest > 180 ? rest - 360 : rest;
}

}  // namespace

void ShipMovement::OnFixedStep() {
  if (!IsServer()) return;
  if (isNpc) {
    const double now = Clock::Current().GameTime();
    if (now >= nextSleepCheck_) {
      nextSleepCheck_ = now + sleepCheckInterval + 0.2f * Random::Current().Unit();
      npcSleeping_ = !neverSleep && !AnyPlayerNearForWake();
    }
    if (npcSleeping_) return;
  }
  if (nextOrder_) HearNextOrder();
  ++stepsDue_;
  if (IsItsTurn()) TickMove(std::exchange(stepsDue_, 0));
}

// Nobody is told of a place more often than in every fourth tick. A captain's ship that sails as often is
// told of at the same age each time, so others see it go evenly. On a host the player sees the ships
// themselves.
bool ShipMovement::IsItsTurn() {
  constexpr int kMostSteps = 5;  // is enough for ships without a captain, and for a server that is late
  if (stepsDue_ >= kMostSteps || Network::Current().IsClient()) return true;
  if (isNpc && !neverSleep) return false;
  const int64_t turn = (Clock::Current().FrameNumber() + place_) / TicksBetween(Pace::Every4th);
  return std::exchange(latestTurn_, turn) != turn;
}

bool ShipMovement::AnyPlayerNearForWake() const {
  const auto& players = MapContents::GetPlayersOnMap(location_ ? location_->mapNumber.Get() : 1,
                                                     location_ ? location_->mapLayer.Get() : 1);
  return std::any_of(players.begin(), players.end(), [this](const MapLocationOnline* player) {
    const Vec2 way = player->object().position().Flat() - object().position().Flat();
    return way.SquaredLength() <= npcWakeDistance * npcWakeDistance;
  });
}

void ShipMovement::TickMove(int steps) {
  if (order_) SetOut();
  if (!path_.HasTarget()) {
    // Nothing is sent for a ship that lies still already.
    if (looks_) looks_->ServerSetStopped();
    return;
  }
  const float speed = GetMoveSpeed(), seconds = kStep * static_cast<float>(steps);
  if (isNpc || !smoothTurning || !freeAngleMovement) {
    SailStraight(speed * seconds);
  } else if (SailsStraightOn(speed * seconds)) {
    SailTurning(speed, seconds);
  } else {
    // Its way round a point does not depend on how many steps it takes at once.
    for (; steps > 0 && path_.HasTarget(); --steps) SailTurning(speed, kStep);
  }
  object().SetPosition(basePos.Get());
}

// Neither turns nor comes to the next point within that way.
bool ShipMovement::SailsStraightOn(float way) {
  path_.Steer(basePos);
  return moveHeading_ == path_.Heading() && way < path_.Left();
}

void ShipMovement::SailStraight(float way) {
  auto [place, heading] = path_.Follow(basePos, way);
  basePos = place;
  if (heading.SquaredLength() < 1e-9f) {
    if (looks_) looks_->ServerSetStopped();
    return;
  }
  if (!freeAngleMovement)
    heading = useSeaGridMovement ? SeaGridNav::NearestAxisDir(heading) : Quantize8(heading);
  Show(heading, true);
}

// A captain's ship turns as it goes, faster close to a point so that it cannot circle round it.
void ShipMovement::SailTurning(float speed, float seconds) {
  const Vec2 place = basePos;
  for (path_.Steer(place); path_.Left() <= ShipPathFollower::kReached; path_.Steer(place)) {
    if (path_.Advance()) continue;
    if (looks_) looks_->ServerSetStopped();
    return;
  }
  const float distance = path_.Left();
  const Vec2 wanted = path_.Heading();
  if (moveHeading_.SquaredLength() < 0.5f) {
    moveHeading_ = looks_ && looks_->dir->SquaredLength() > 0.01f ? looks_->dir->Normalized() : wanted;
  }

  const float angle = AngleOf(moveHeading_), turn = AngleBetween(angle, AngleOf(wanted));
  const float most = std::max(turnRateDeg, speed * 3 / distance / kRadians) * seconds;
  if (std::abs(turn) > instantTurnAngle || std::abs(turn) <= most)
    moveHeading_ = wanted;
  else
    moveHeading_ = Rotate({1, 0}, angle + std::copysign(most, turn));

  const float step = speed * seconds;
  bool moving = true;
  if (step >= distance && Dot(wanted, moveHeading_) > 0.9f) {
    basePos = path_.CurrentTarget();
    moving = path_.Advance();
  } else {
    const Vec2 next = place + moveHeading_ * step;
    // A turn must leave the way ahead open, or it is cut short.
    const bool isTurning = moveHeading_ != wanted;
    const float hull = std::max(0.01f, physicsPathCheckRadius);
    if (isTurning && IsDirectLineClear(next, path_.CurrentTarget(), hull, GetResolvedPhysicsPathMask())) {
      basePos = next;
    } else {
      moveHeading_ = wanted;
      basePos = path_.Go(step);
    }
  }
  Show(moveHeading_, moving);
}

void ShipMovement::Show(Vec2 heading, bool moving) {
  if (!looks_) return;
  const bool isDiagonal = moving && std::abs(heading.x) > 0.1f && std::abs(heading.y) > 0.1f;
  looks_->ServerSetVisualState(heading, isDiagonal, moving);
}
