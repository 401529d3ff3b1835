#include "game/events/EventMinionBrain.h"

#include <algorithm>

#include "common/content/EventDefinitions.h"
#include "common/maps/MapContents.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "game/combat/CombatRange.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/npc/NpcCombatController.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/NpcPatrolController.h"
#include "net/NetworkIdentity.h"

EventMinionBrain::EventMinionBrain(NpcIdentityOnline& admiral, int32_t order, const MinionRule& rule)
    : admiral_(admiral),
      order_(static_cast<size_t>(order)),
      targetRadius_(std::max(rule.targetRadius, 5.0f)),
      leashRadius_(std::max(rule.leashRadius, targetRadius_)) {}

void EventMinionBrain::OnCreate() {
  constexpr double kThink = 0.5;
  Sibling<NpcPatrolController>()->SetEnabled(false);
  auto& combat = *Sibling<NpcCombatController>();
  combat.detectionRange = IsInSafeWaters() ? 0 : std::max(combat.detectionRange, targetRadius_);
  Every(kThink, kThink, [this] { Think(); });
}

bool EventMinionBrain::IsInSafeWaters() const {
  const auto& here = *Sibling<MapLocationOnline>();
  return MapRulesOnline::IsPveMap(here.mapNumber, here.mapLayer);
}

// Beginners who only pass by are left in peace.
bool EventMinionBrain::IsSpared(const NetworkIdentity& captain) const {
  const auto hasHit = [&captain](const NpcIdentityOnline& ship) { return ship.ServerHitters().Has(captain); };
  return IsInSafeWaters() && !hasHit(*admiral_) && !hasHit(*Sibling<NpcIdentityOnline>());
}

// In the same order for the whole crew.
std::vector<NetworkIdentity*> EventMinionBrain::PlayersNearAdmiral() const {
  std::vector<NetworkIdentity*> captains;
  for (const auto* captain :
       MapContents::Near<PlayerStatsOnline>(*admiral_->object().Get<MapLocationOnline>(), targetRadius_)) {
    if (captain->IsAfloat() && !PlayerStealthOnline::IsHidden(captain->object()) &&
        !IsSpared(captain->identity()))
      captains.push_back(&captain->identity());
  }
  std::ranges::sort(captains, {}, [](const NetworkIdentity* captain) { return captain->netId(); });
  return captains;
}

void EventMinionBrain::ChooseAmong(const std::vector<NetworkIdentity*>& captains) {
  if (target_ && std::ranges::find(captains, target_.Get()) != captains.end()) return;
  if (target_) ++losses_;
  target_ = nullptr;
  if (!captains.empty()) target_ = captains[(order_ + losses_) % captains.size()];
}

void EventMinionBrain::Think() {
  constexpr float kAtHisSide = 6, kInReach = 0.8f;
  if (Sibling<NpcIdentityOnline>()->currentHp < 1 || !admiral_ || admiral_->currentHp < 1) return;
  ChooseAmong(PlayersNearAdmiral());
  const Vec2 place = object().position().Flat(), home = admiral_->object().position().Flat();
  if (!target_) {
    if (Distance(place, home) > kAtHisSide) MoveTo(home);
    return;
  }
  auto& combat = *Sibling<NpcCombatController>();
  combat.ServerForceTarget(*target_);
  const Vec2 there = target_->object().position().Flat(), way = there - home;
  if (CombatRange::Distance(place, there) <= combat.attackRange * kInReach) return;
  MoveTo(way.Length() > leashRadius_ ? home + way.Normalized() * leashRadius_ : there);
}

void EventMinionBrain::MoveTo(Vec2 place) {
  constexpr double kBetweenRoutes = 1;
  const double now = Clock::Current().GameTime();
  if (now < nextRepath_) return;
  nextRepath_ = now + kBetweenRoutes;
  Sibling<ShipMovement>()->MoveToWorldServer(place);
}
