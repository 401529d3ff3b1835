#include "common/maps/ShipMovement.h"

#include <algorithm>
#include <cmath>

#include "common/Captain.h"
#include "common/maps/HindersSailing.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipNetworkSync.h"
#include "common/maps/WorldBlocker.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/Physics.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "net/Network.h"

void ShipMovement::OnCreate() {
  looks_ = Sibling<ShipNetworkSync>();
  location_ = Sibling<MapLocationOnline>();
  for (const auto& component : object().components()) {
    if (auto* hindrance = CastComponent<HindersSailing>(component.get())) hindrances_.push_back(hindrance);
  }
  basePos = object().position().Flat();
}

void ShipMovement::OnServerStart() {
  place_ = netId();
  basePos = object().position().Flat();
  path_.Clear();
}

// ---- Orders

Event<ShipMovement&, Vec2>& ShipMovement::Ordered() {
  static const ProgramLocal<Event<ShipMovement&, Vec2>> ordered;
  return *ordered;
}
Event<ShipMovement&>& ShipMovement::Throttled() {
  static const ProgramLocal<Event<ShipMovement&>> throttled;
  return *throttled;
}

void ShipMovement::CmdMoveToWorld(Vec3 worldPos) {
  const Vec2 target = worldPos.Flat();
  if (!std::isfinite(target.x) || !std::isfinite(target.y)) return;
  if (std::exchange(nextOrder_, target)) ReportHaste();
  HearNextOrder();
}

// Five orders at once, then five a second.
void ShipMovement::HearNextOrder() {
  constexpr double kBurst = 5, kPerSecond = 5;
  const double now = Clock::Current().RealTime();
  if (moveTokensStamp_ < 0) moveTokensStamp_ = now;
  moveTokens_ = std::min(kBurst, moveTokens_ + (now - moveTokensStamp_) * kPerSecond);
  moveTokensStamp_ = now;
  if (moveTokens_ < 1) return;
  moveTokens_ -= 1;
  const Vec2 target = *std::exchange(nextOrder_, {});
  if (!CanIssueLocalMove() || IsClickBlockedByLand(target)) return;
  Ordered().Raise(*this, target);
  MoveToWorldServer(target);
}

void ShipMovement::ReportHaste() {
  constexpr double kSecondsBetweenReports = 10;
  const double now = Clock::Current().RealTime();
  if (now - lastThrottleLog_ <= kSecondsBetweenReports) return;
  lastThrottleLog_ = now;
  const Captain captain = Captain::Of(object());
  ServerAuditLog::Signal("move.throttled", captain.account, captain.name,
                         "Hareket komutu hız sınırına takıldı (otomatik/yamalı istemci şüphesi).");
  Throttled().Raise(*this);
}

bool ShipMovement::CanIssueLocalMove() const {
  return std::none_of(hindrances_.begin(), hindrances_.end(),
                      [](const HindersSailing* hindrance) { return hindrance->IsDeafToOrders(); });
}

void ShipMovement::MoveToWorldServer(Vec2 target) {
  if (!ServerGuard() || !std::isfinite(target.x) || !std::isfinite(target.y) || IsHeld()) return;
  order_ = target;
  SetOut();
}

bool ShipMovement::IsHeld() const {
  return std::any_of(hindrances_.begin(), hindrances_.end(),
                     [](const HindersSailing* hindrance) { return hindrance->HoldsShip(); });
}

void ShipMovement::SetOut() {
  const Rect bounds = GetMyMapBounds();
  const Vec2 destination = bounds.Clamp(*order_);
  const ShipRouteSettings settings = RouteSettings();
  if (!IsShipRouteReady(basePos, destination, bounds, settings)) return;
  Legs route;
  if (!BuildShipRoute(basePos, destination, bounds, settings, route)) return Stop();
  path_.SetPath(std::move(route));
  order_.reset();
}

void ShipMovement::StopNow() {
  if (ServerGuard()) Stop();
}

void ShipMovement::ForceSetPosition(Vec2 position) {
  if (!ServerGuard()) return;
  basePos = position;
  basePos.SendNow();
  Stop();
}

void ShipMovement::ServerPlaceOnMap(int32_t mapNumber, int32_t mapLayer, Vec2 place) {
  if (location_) location_->ServerSetMap(mapNumber, mapLayer);
  if (MapGridLayout::Instance()) place = GetMyMapBounds().Grown(-0.5f).Clamp(place);
  // Islands may have changed since a captain was there. A ship that lies close to the shore stays there.
  constexpr float kRounding = 0.05f;
  ForceSetPosition(WorldBlocker::GetNearestClearWater(place, physicsPathCheckRadius - kRounding));
}

void ShipMovement::Stop() {
  order_.reset();
  nextOrder_.reset();
  path_.Clear();
  if (looks_) looks_->ServerSetStopped();
  object().SetPosition(basePos.Get());
}

void ShipMovement::SetFacingOnly(Vec2 direction) {
  if (!ServerGuard() || direction.SquaredLength() <= 0.0001f || !looks_) return;
  const Vec2 facing = Quantize8(direction);
  looks_->ServerSetVisualState(facing, facing.x != 0 && facing.y != 0, false);
}

Vec2 ShipMovement::Quantize8(Vec2 direction) {
  constexpr float kCloseToAxis = 2.2f;
  const Vec2 size = {std::abs(direction.x), std::abs(direction.y)};
  const Vec2 sign = {direction.x < 0 ? -1.0f : 1.0f, direction.y < 0 ? -1.0f : 1.0f};
  if (size.x > kCloseToAxis * size.y) return {sign.x, 0};
  if (size.y > kCloseToAxis * size.x) return {0, sign.y};
  return sign;
}

// ---- Questions

Rect ShipMovement::GetMyMapBounds() const {
  const Rect bounds = MapGridLayout::BoundsAround(&object());
  return bounds == Rect{} ? Rect::FromCenter({}, {10'000, 10'000}) : bounds;
}

LayerMask ShipMovement::GetResolvedPhysicsPathMask() const {
  return physicsPathObstacleMask | clickableBlockMask | WorldBlocker::BlockedMask();
}

bool ShipMovement::IsClickBlockedByLand(Vec2 point) const {
  return Program::Current().physics.OverlapPoint(point, GetResolvedPhysicsPathMask()) != nullptr;
}

ShipRouteSettings ShipMovement::RouteSettings() const {
  return {.radius = std::max(0.01f, physicsPathCheckRadius),
          .obstacles = GetResolvedPhysicsPathMask(),
          .maxSearchNodes = physicsPathMaxSearchNodes,
          .zigzagTightness = zigzagTightness,
          .clampBlockedDestinationToNearestFree = clampBlockedDestinationToNearestFree,
          .freeAngleMovement = freeAngleMovement,
          .isNpc = isNpc,
          .useSeaGridMovement = useSeaGridMovement,
          .usePathService = usePathService,
          .usePathServiceForNpc = usePathServiceForNpc,
          .serviceWaypointMinDistance = serviceWaypointMinDistance,
          .usePhysicsFallbackPath = usePhysicsFallbackPath,
          .fallbackToMicroPathIfServiceFails = fallbackToMicroPathIfServiceFails,
          .microCell = MicroCell()};
}

Vec2 ShipMovement::FindClearSeaPoint(Vec2 start, float margin) const {
  const ShipRouteSettings route = RouteSettings();
  const auto isFree = [&](Vec2 point) {
    return !Program::Current().physics.OverlapCircle(point, route.radius + margin, route.obstacles);
  };
  const auto found = FirstOnRings(start, 80, 30, isFree);
  return found ? *found : WorldBlocker::GetNearestWater(start);
}

float ShipMovement::TotalFlatSpeedBonus() const {
  return flatSpeedBonus + castleSpeedBonus + (hpPenaltyMultiplier < 1 ? castleDamagedSpeedBonus : 0);
}

// The order of the factors decides the last bit, and client and server must agree on it.
float ShipMovement::GetMoveSpeed() const {
  constexpr float kLeast = 0.1f;
  const float flat = std::max(0.0f, TotalFlatSpeedBonus());
  float speed = MicroCell() * microCellsPerSecond * (sailSpeedBonusScale * flat + 1);
  speed = speed * std::max(kLeast, speedMultiplier.Get()) * std::max(kLeast, timedBuffSpeedMultiplier.Get());
  speed = std::max(kLeast, hpPenaltyMultiplier.Get()) * speed;
  speed = std::max(kLeast, slowEffectMultiplier.Get()) * speed;
  return speed * std::clamp(trophySpeedMultiplier.Get(), 1.0f, 1.5f);
}

bool ShipMovement::IsMoving() const {
  return looks_ && looks_->isMoving;
}
