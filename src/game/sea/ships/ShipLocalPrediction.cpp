#include "game/sea/ships/ShipLocalPrediction.h"

#include <algorithm>

#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "common/maps/navigation/SeaNavGrids.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "net/Network.h"
#include "render/Picture.h"

namespace {

constexpr float kDeadzone = 0.25f, kHardSnap = 2;
constexpr float kPullAside = 0.5f;  // times the ship's speed
constexpr double kPatience = 0.6;   // for a lost packet, beyond the round trip
constexpr double kSpareWake = 4;    // in units, beyond a round trip

double Now() {
  return Clock::Current().RealTime();
}
double RoundTrip() {
  return Network::Current().roundTripTime();
}

}  // namespace

void ShipLocalPrediction::OnCreate() {
  movement_ = Sibling<ShipMovement>();
  looks_ = Sibling<ShipNetworkSync>();
}

void ShipLocalPrediction::HandleLocalMoveRequested(Vec2 target) {
  if (movement_->IsServer()) return;
  const Rect bounds = movement_->GetMyMapBounds();
  shown_ = bounds.Clamp(object().position().Flat());
  Legs route;
  if (!BuildShipRoute(shown_, bounds.Clamp(target), bounds, movement_->RouteSettings(), route)) return;
  if (!isSailing_) heardAt_ = sailed_;
  if (!path_.HasTarget()) lastHeard_ = Now();
  path_.SetPath(std::move(route));
  lastEvent_ = orderedAt_ = Now();
  isSailing_ = path_.HasTarget();
}

void ShipLocalPrediction::OnAfterFrame() {
  if (!movement_->IsOwner() || movement_->IsServer()) return;
  PrepareRoutes();
  HearServer();
  if (isSailing_ && IsOver()) Stop();
  if (isSailing_) Sail();
  LeaveTrace();
}

void ShipLocalPrediction::LeaveTrace() {
  const Vec2 place = object().position().Flat();
  if (!wake_.empty() && place == wake_.back().at) return;
  if (!wake_.empty()) sailed_ += Distance(wake_.back().at, place);
  wake_.push_back({place, sailed_});
  const double end = sailed_ - movement_->GetMoveSpeed() * RoundTrip() - kSpareWake;
  while (wake_.size() > 1 && wake_.front().sailed < end) wake_.pop_front();
}

// A player's first order round an island should not wait for the chart.
void ShipLocalPrediction::PrepareRoutes() {
  const Rect map = movement_->GetMyMapBounds();
  if (map == preparedMap_) return;
  preparedMap_ = map;
  const ShipRouteSettings route = movement_->RouteSettings();
  SeaNavGrids::Current().DropAllBut(map);
  if (Picture::Current().IsSeen())
    SeaNavGrids::Current().PrewarmAsync(map, route.PlannedRadius(), route.obstacles);
}

void ShipLocalPrediction::HearServer() {
  // On a bad line an order is sent again until it arrives, and is then carried out.
  if (!Network::Current().HasServerHeard(orderedAt_)) lastEvent_ = Now();
  const Vec2 server = movement_->basePos;
  if (server == std::exchange(lastServerPlace_, server)) return;
  lastHeard_ = Now();
  if (!isSailing_ || wake_.empty()) return;
  // The server's ship does not go back along the wake, even where a new course does.
  while (wake_.size() > 1 && wake_.front().sailed < heardAt_) wake_.pop_front();
  // Where the wake crosses itself, the place that the server's ship should have reached counts.
  const double expected = sailed_ - movement_->GetMoveSpeed() * RoundTrip();
  const auto distance = [&](const Trace& trace) {
    constexpr double kDoubt = 0.05;
    return Distance(trace.at, server) + kDoubt * std::abs(trace.sailed - expected);
  };
  const auto nearest = std::ranges::min_element(wake_, {}, distance);
  heardAt_ = nearest->sailed;
  aside_ = server - nearest->at;
  if (aside_.Length() > kHardSnap) return Stop();
  if (aside_.Length() <= kDeadzone) aside_ = {};
  pace_ = std::clamp(1 - 0.3f * Lead() / movement_->GetMoveSpeed(), 0.85f, 1.1f);
}

float ShipLocalPrediction::Lead() const {
  return static_cast<float>(sailed_ - heardAt_ - movement_->GetMoveSpeed() * RoundTrip());
}

// Once it waits, the server's ship comes fully into its place: what is done there is then done on both sides.
bool ShipLocalPrediction::MustWait() {
  const bool isSilent = Now() - lastHeard_ > RoundTrip() + kPatience;
  isWaiting_ = isSilent || Lead() > (isWaiting_ ? kDeadzone : kHardSnap);
  return isWaiting_;
}

bool ShipLocalPrediction::IsOver() const {
  if (!movement_->CanIssueLocalMove()) return true;
  if (!path_.HasTarget() && !looks_->isMoving && Distance(shown_, movement_->basePos) <= kDeadzone)
    return true;
  // Refused, or stopped by others; a ship that waits at its goal waits for the server's.
  return !looks_->isMoving && Now() - lastEvent_ > RoundTrip() + kPatience;
}

void ShipLocalPrediction::Sail() {
  const float way = movement_->GetMoveSpeed() * Clock::Current().FrameStep();
  if (path_.HasTarget() && MustWait()) {
    looks_->foreseen = {looks_->Shown().dir, false};
  } else if (path_.HasTarget()) {
    const Vec2 pull = MoveTowards({}, aside_, way * kPullAside);
    aside_ -= pull;
    for (Trace& trace : wake_) trace.at += pull;
    const ShipPathFollower::Progress progress = path_.Follow(shown_ + pull, way * pace_);
    shown_ = progress.place;
    if (!path_.HasTarget()) lastEvent_ = Now();
    const Vec2 heading = progress.heading == Vec2{} ? looks_->Shown().dir : progress.heading;
    looks_->foreseen = {heading, path_.HasTarget()};
  }
  shown_ = movement_->GetMyMapBounds().Clamp(shown_);
  object().SetPosition({shown_, object().position().z});
}

void ShipLocalPrediction::Stop() {
  isSailing_ = false;
  path_.Clear();
  aside_ = {};
  pace_ = 1;
  isWaiting_ = false;
  looks_->foreseen.reset();
}
