/*
 * Lets the player's own ship on a client set off at once, before the server has answered. A
 * request builds the route here; then in a frame the server's latest place is heard, the end of
 * the voyage is tested, the ship sails on, and its place goes into wake_. The server is compared
 * with that wake and not with the ship, because its word is old by the time it comes. While no
 * voyage is on, the object's place is left alone.
 */
#include "game/sea/ShipLocalPrediction.h"

#include <algorithm>

#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "common/maps/navigation/SeaNavGrids.h"
#include "engine/Program.h"
#include "net/Network.h"

namespace {

constexpr float kDeadzone = 0.25f, kHardSnap = 2;
constexpr float kPullAside = 0.5f;  // times the ship's speed
constexpr double kWakeSeconds = 4;  // the longest that the server's word may take
constexpr double kPatience = 0.6;   // for a lost packet, beyond the round trip

double Now() {
  return Program::Current().clock.RealTime();
}
double RoundTrip() {
  return Network::Current().roundTripTime();
}

}  // namespace

void ShipLocalPrediction::OnCreate() {
  movement_ = object().Get<ShipMovement>();
  looks_ = object().Get<ShipNetworkSync>();
}

void ShipLocalPrediction::HandleLocalMoveRequested(Vec2 target) {
  if (movement_->IsServer()) return;
  const Rect bounds = movement_->GetMyMapBounds();
  // The route starts where the player sees the ship, so setting off shows no jump.
  shown_ = object().position().Flat();
  Legs route;
  if (!BuildShipRoute(shown_, bounds.Clamp(target), bounds, movement_->RouteSettings(), route)) return;
  path_.SetPath(std::move(route));
  lastEvent_ = Now();
  isSailing_ = path_.HasTarget();
}

void ShipLocalPrediction::OnAfterFrame() {
  if (!movement_->IsOwner() || movement_->IsServer()) return;
  PrepareRoutes();
  HearServer();
  if (isSailing_ && IsOver()) Stop();
  if (isSailing_) Sail();
  // Kept up at rest too, so that a voyage begins with a wake to compare with. The trace just added
  // is too young to be dropped, so the loop below cannot empty the queue.
  wake_.push_back({object().position().Flat(), Now()});
  while (wake_.front().time < Now() - kWakeSeconds) wake_.pop_front();
}

// The first order round an island should not wait for the chart.
void ShipLocalPrediction::PrepareRoutes() {
  const Rect map = movement_->GetMyMapBounds();
  if (map == preparedMap_) return;
  preparedMap_ = map;
  const ShipRouteSettings route = movement_->RouteSettings();
  SeaNavGrids::Current().DropAllBut(map);
  SeaNavGrids::Current().PrewarmAsync(map, route.PlannedRadius(), route.obstacles);
}

void ShipLocalPrediction::HearServer() {
  const Vec2 server = movement_->basePos;
  // The exchange stands first so that the place is noted even when no voyage is on.
  if (server == std::exchange(lastServerPlace_, server) || !isSailing_ || wake_.empty()) return;
  // Searches from the newest back, and of equally near traces the first found wins. For a ship
  // that lay still this takes the latest moment there, not one seconds ago.
  const auto nearest =
      std::min_element(wake_.rbegin(), wake_.rend(), [server](const Trace& a, const Trace& b) {
        return (a.at - server).SquaredLength() < (b.at - server).SquaredLength();
      });
  aside_ = server - nearest->at;
  if (aside_.Length() > kHardSnap) return Stop();
  if (aside_.Length() <= kDeadzone) aside_ = {};
  // How much longer ago than a round trip the ship passed there. Being 0.2 seconds ahead gives a
  // pace of 0.94; the limits are reached at 0.5 ahead and 0.33 behind.
  const double lead = Now() - nearest->time - RoundTrip();
  pace_ = std::clamp(1 - 0.3f * static_cast<float>(lead), 0.85f, 1.1f);
}

bool ShipLocalPrediction::IsOver() const {
  if (!movement_->CanIssueLocalMove()) return true;
  // At the goal the voyage goes on until the server's ship is near too.
  if (!path_.HasTarget() && Distance(shown_, movement_->basePos) <= kDeadzone) return true;
  // Refused, or stopped by others; a ship that waits at its goal waits for the server's.
  return !looks_->isMoving && Now() - lastEvent_ > RoundTrip() + kPatience;
}

void ShipLocalPrediction::Sail() {
  const float way = movement_->GetMoveSpeed() * Program::Current().clock.FrameStep();
  if (path_.HasTarget()) {
    // The pull is taken off what is left and the wake moves with it; otherwise the next word of
    // the server would find the same error again.
    const Vec2 pull = MoveTowards({}, aside_, way * kPullAside);
    aside_ -= pull;
    for (Trace& trace : wake_) trace.at += pull;
    const ShipPathFollower::Progress progress = path_.Follow(shown_ + pull, way * pace_);
    shown_ = progress.place;
    // Arrival starts the patience anew, since the server's ship still has to come in.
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
  looks_->foreseen.reset();
}
