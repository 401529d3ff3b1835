/*
 * Think turns the captain's position into a goal on a ring, several times a second, and decides
 * whether to stop, sail on or ask for a new route. OnCreate sets the radius of the ring before
 * that, since GoalNear and Think both measure by it. With the captain gone or dead, or the ship
 * itself sunk, nothing new is ordered.
 */
#include "game/npc/BonusMapNpcBrain.h"

#include <algorithm>

#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogue.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/WorldBlocker.h"
#include "engine/Clock.h"
#include "game/combat/CombatRange.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/npc/NpcCombatController.h"
#include "game/npc/NpcPatrolController.h"

void BonusMapNpcBrain::OnCreate() {
  constexpr float kShare = 0.75f, kLeast = 3.5f;
  constexpr double kThink = 0.3;
  const BonusMapDatabase& all = ContentOf<BonusMapDatabase>();
  Sibling<NpcPatrolController>()->SetEnabled(false);
  auto& movement = *Sibling<ShipMovement>();
  movement.neverSleep = true;
  if (all.npcChaseSpeed > 0) movement.microCellsPerSecond = all.npcChaseSpeed / movement.MicroCell();
  auto& combat = *Sibling<NpcCombatController>();
  combat.detectionRange = 10'000;
  combat.answersLongGuns = false;  // it comes to whoever fires them
  combat.attackRange = std::max(combat.attackRange, all.npcAttackRange);
  // An attack range of 8 gives a ring of 6; a range of 4 would give 3, so there the least of 3.5
  // holds.
  standoff_ = std::max(combat.attackRange * kShare, kLeast);
  Every(kThink, kThink, [this] { Think(); });
}

Vec2 BonusMapNpcBrain::GoalNear(Vec2 captain) const {
  constexpr float kFirstAngle = 15, kRim = 2.5f;
  // The slots share the circle evenly: with four of them, slot 1 stands at 90 + 15 = 105 degrees.
  // slotCount_ must not be 0.
  const float angle = static_cast<float>(slot_) * 360 / static_cast<float>(slotCount_) + kFirstAngle;
  const Rect open = Sibling<ShipMovement>()->GetMyMapBounds().Grown(-kRim);
  Vec2 aside = Rotate({standoff_, 0}, angle);
  aside.y *= CombatRange::VerticalScale;  // so that the captain's guns reach all of them
  const Vec2 goal = open.Clamp(captain + aside);
  // Comes after the clamping, which can move the goal onto land.
  return WorldBlocker::GetNearestWater(goal);
}

void BonusMapNpcBrain::Think() {
  constexpr float kInPlace = 1.5f, kOnTop = 0.55f, kMoved = 3;
  constexpr double kBetweenRoutes = 1.2;
  const auto* captain = owner_ ? owner_->object().Get<PlayerStatsOnline>() : nullptr;
  if (!captain || captain->isDead || Sibling<Combatant>()->currentHp < 1) return;
  Sibling<NpcCombatController>()->ServerForceTarget(*owner_);

  auto& movement = *Sibling<ShipMovement>();
  const Vec2 place = object().position().Flat(), there = owner_->object().position().Flat();
  const Vec2 goal = GoalNear(there);
  // Being at the goal is not enough to stop: on a ring of 6, a ship within 3.3 of the captain is
  // too near.
  if (Distance(place, goal) < kInPlace && Distance(place, there) > standoff_ * kOnTop) {
    if (movement.HasRoute()) movement.StopNow();
    return;
  }
  const double now = Clock::Current().GameTime();
  // A ship under way keeps its route until the goal has moved by 3 and 1.2 seconds have passed;
  // one without a route gets a new one at once.
  if (movement.HasRoute() && (Distance(goal, lastGoal_) < kMoved || now < nextRepath_)) return;
  nextRepath_ = now + kBetweenRoutes;
  lastGoal_ = goal;
  movement.MoveToWorldServer(goal);
}
