// Moves ships, players' and all others. Only the server does: it takes orders, finds the way and sails the
// ship along it; everyone else sees `basePos` and the looks in ShipNetworkSync.
//
// ShipMovement.cpp has the orders, ShipMovement.Sailing.cpp the steps along the way.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "common/maps/ShipPathFollower.h"
#include "common/maps/navigation/ShipRoute.h"
#include "engine/Event.h"
#include "engine/Physics.h"
#include "net/NetworkComponent.h"

class HindersSailing;
class MapLocationOnline;
class ShipNetworkSync;

class ShipMovement : public NetworkComponent {
 public:
  // Where the ship is. Nothing else travels as often, and the first fields are the shortest to name.
  Smoothed<Vec2> basePos{this};

  // ---- What makes a ship fast or slow; each has its own source
  Synced<float> speedMultiplier{this, 1.0f};
  Synced<float> timedBuffSpeedMultiplier{this, 1.0f};
  Synced<float> hpPenaltyMultiplier{this, 1.0f};  // below 1 for a damaged ship
  Synced<float> trophySpeedMultiplier{this, 1.0f};
  Synced<float> slowEffectMultiplier{this, 1.0f};
  Synced<float> flatSpeedBonus{this};
  Synced<float> microCellsPerSecond{this, 7.0f};
  Synced<float> castleSpeedBonus{this};
  Synced<float> castleDamagedSpeedBonus{this};  // only for a damaged ship

  // ---- The designers' settings, set by the ship's template
  bool isNpc = false;
  float sailSpeedBonusScale = 0.005f;
  float coordCellSize = 2;
  int32_t microStepsPerCoord = 4;
  // Round islands by the sea's navigation grid; else by the path service or over the micro grid.
  bool useSeaGridMovement = true;
  bool freeAngleMovement = true;  // else along the diagonals only
  bool smoothTurning = true;      // players' ships
  float turnRateDeg = 480;        // at least, a second
  float instantTurnAngle = 100;   // degrees
  int32_t zigzagTightness = 1;
  LayerMask physicsPathObstacleMask = 0, clickableBlockMask = 0;  // besides islands
  float physicsPathCheckRadius = 0.9f;
  int32_t physicsPathMaxSearchNodes = 160'000;
  bool clampBlockedDestinationToNearestFree = true;
  // For ships without the sea grid; ShipRouteSettings explains them.
  bool usePathService = true, usePathServiceForNpc = false;
  float serviceWaypointMinDistance = 0.08f;
  bool usePhysicsFallbackPath = true, fallbackToMicroPathIfServiceFails = false;
  // A ship without a captain sleeps while no player is near.
  float npcWakeDistance = 85;
  float sleepCheckInterval = 0.5f;
  bool neverSleep = false;

  // ---- Orders of the owner
  void CmdMoveToWorld(Vec3 worldPos);
  void CmdStopNow() { StopNow(); }
  // Server: a captain has ordered his ship to that place.
  static Event<ShipMovement&, Vec2>& Ordered();
  // Server: a captain orders faster than a hand does. At most every ten seconds.
  static Event<ShipMovement&>& Throttled();

  // ---- For the server's features
  void MoveToWorldServer(Vec2 target);
  void StopNow();
  // Puts the ship somewhere else and ends its way.
  void ForceSetPosition(Vec2 position);
  // The same on any map, on the water nearest to that place.
  void ServerPlaceOnMap(int32_t mapNumber, int32_t mapLayer, Vec2 place);
  void SetFacingOnly(Vec2 direction);

  // ---- Questions, on either side
  Rect GetMyMapBounds() const;
  LayerMask GetResolvedPhysicsPathMask() const;
  bool IsClickBlockedByLand(Vec2 point) const;
  // Not while it is sunk, frozen, dizzy or lies still for a repair.
  bool CanIssueLocalMove() const;
  bool IsHeld() const;  // sunk or frozen
  // A place near `start` with the ship's own water and a margin around it.
  Vec2 FindClearSeaPoint(Vec2 start, float margin) const;
  float MicroCell() const {
    return coordCellSize / static_cast<float>(microStepsPerCoord < 2 ? 1 : microStepsPerCoord);
  }
  float GetMoveSpeed() const;  // units a second
  float TotalFlatSpeedBonus() const;
  bool IsMoving() const;  // it did in the last step
  bool HasRoute() const { return order_ || path_.HasTarget(); }
  bool IsPerfAsleep() const { return isNpc && npcSleeping_; }
  ShipRouteSettings RouteSettings() const;

  void OnCreate() override;
  void OnServerStart() override;
  void OnFixedStep() override;

 private:
  void HearNextOrder();
  void ReportHaste();
  bool AnyPlayerNearForWake() const;
  bool IsItsTurn();
  void SetOut();
  void TickMove(int steps);
  bool SailsStraightOn(float way);
  void SailStraight(float way);
  void SailTurning(float speed, float seconds);
  // To one of eight directions; the diagonals take what is not close to an axis.
  static Vec2 Quantize8(Vec2 direction);
  void Show(Vec2 heading, bool moving);
  void Stop();

  std::optional<Vec2> order_;  // while its map is still being charted
  // The captain's latest, until the ship may hear it. When his line was held up, all come at once, and the
  // last one says where he wants to go.
  std::optional<Vec2> nextOrder_;
  ShipPathFollower path_;
  Vec2 moveHeading_;  // of a ship that turns smoothly; zero before it first sails

  double moveTokens_ = 5, moveTokensStamp_ = -1, lastThrottleLog_ = -999;
  bool npcSleeping_ = false;
  double nextSleepCheck_ = 0;
  int stepsDue_ = 0;
  int64_t place_ = 0, latestTurn_ = 0;  // among the ships, which take turns

  // On the same ship, where it has them.
  ShipNetworkSync* looks_ = nullptr;
  MapLocationOnline* location_ = nullptr;
  std::vector<HindersSailing*> hindrances_;
};

// Who steers and clicks on while his line is dead sends twenty seconds' orders at once.
template <>
inline constexpr CommandRule kCommandRule<&ShipMovement::CmdMoveToWorld> = {.perSecond = 300};
