#include "game/npc/NpcPatrolController.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Random.h"
#include "common/maps/HarborZone.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/WorldBlocker.h"
#include "engine/Clock.h"
#include "net/Network.h"

namespace {

// Room for the longest hull to lie there with any heading, and for what stands on it before a beach.
constexpr float kOffShore = 2;

}  // namespace

void NpcPatrolController::OnServerStart() {
  if (IsEnabled()) PatrolLoop();
}

bool NpcPatrolController::IsPaused() const {
  return Clock::Current().NetworkTime() < pauseUntilTime_;
}

void NpcPatrolController::ServerPausePatrol(double seconds) {
  if (!ServerGuard() || !IsEnabled()) return;
  pauseUntilTime_ = Clock::Current().NetworkTime() + std::max(seconds, 0.0);
  Sibling<ShipMovement>()->StopNow();
}

Routine NpcPatrolController::PatrolLoop() {
  constexpr double kTick = 0.5, kLongestLeg = 30;
  auto& movement = *Sibling<ShipMovement>();
  co_await GameSeconds{Random::Current().Range(1, 4)};
  for (;;) {
    if (movement.IsPerfAsleep() || IsPaused()) {
      co_await GameSeconds{kTick};
      continue;
    }
    movement.MoveToWorldServer(GetFarTarget());
    for (double waited = 0; movement.HasRoute() && waited < kLongestLeg; waited += kTick)
      co_await GameSeconds{kTick};
    co_await GameSeconds{waitAfterReach};
  }
}

float NpcPatrolController::OutOfSightOfHarbor(float detectionRange) {
  constexpr float kSpare = 7;
  return HarborZone::Radius + detectionRange + kSpare;
}

bool NpcPatrolController::MayGoTo(Vec2 target) const {
  if (WorldBlocker::IsBlockedRadius(target, kOffShore)) return false;
  const auto harbor = distanceFromHarbor > 0 ? HarborZone::TryGetPoint() : std::nullopt;
  if (!harbor) return true;
  const Vec2 place = object().position().Flat(), way = target - place;
  const float nearest = Clamp01(Dot(*harbor - place, way) / std::max(way.SquaredLength(), 0.01f));
  return Distance(place + way * nearest, *harbor) >= distanceFromHarbor;
}

Vec2 NpcPatrolController::GetFarTarget() const {
  Random& random = Random::Current();
  const Vec2 place = object().position().Flat();
  const Rect open = Sibling<ShipMovement>()->GetMyMapBounds().Grown(-edgePadding);
  for (int i = 0; i < 20; ++i) {
    const Vec2 way = random.Direction() * random.Range(minDistance, maxDistance);
    const Vec2 target = open.Clamp(place + way);
    if (Distance(target, place) >= minDistance && MayGoTo(target)) return target;
  }
  const Vec2 anywhere = place + random.InUnitDisc() * minDistance;
  const Vec2 water = open.Clamp(WorldBlocker::GetNearestClearWater(anywhere, kOffShore));
  return distanceFromHarbor > 0 && !MayGoTo(water) ? place : water;
}
