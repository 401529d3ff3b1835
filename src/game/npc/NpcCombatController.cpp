#include "game/npc/NpcCombatController.h"

#include <algorithm>

#include "base/Random.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Catalogue.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapContents.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "game/combat/PlayerSlowEffectOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/NpcPatrolController.h"
#include "net/Network.h"

void NpcCombatController::Take(const NpcTemplate& npc) {
  attackRange = npc.attackRange;
  detectionRange = npc.detectionRange;
  attackCooldown = npc.attackCooldown;
  checkInterval = npc.checkInterval;
  projectileDuration = npc.projectileDuration;
  ammoDefinition = npc.ammoDefinition;
  minDamage = npc.minDamage;
  maxDamage = npc.maxDamage;
  fallbackDamage = npc.fallbackDamage;
  hasKrakenAttack = npc.hasKrakenAttack;
}

void NpcCombatController::OnServerStart() {
  npc_ = Sibling<NpcIdentityOnline>();
  // Ships that came together think at different moments.
  Every(Random::Current().Range(0.5f, 2), checkInterval, [this] { Tick(); });
}

// ---- Whom

void NpcCombatController::ServerForceTarget(const NetworkIdentity& captain) {
  if (ServerGuard() && npc_->currentHp > 0) target_ = captain.object().Get<PlayerStatsOnline>();
}

void NpcCombatController::ServerNotifyAttackedBy(const NetworkIdentity& attacker) {
  auto* captain = attacker.object().Get<PlayerStatsOnline>();
  const bool isFighting = IsTargetValid(target_.Get()) && Eyes().Reaches(*target_);
  if (npc_->currentHp > 0 && !isFighting && IsTargetValid(captain)) target_ = captain;
}

Lookout NpcCombatController::Eyes() const {
  return {*this, attackRange, detectionRange,
          answersLongGuns && npc_->IsRenowned() ? &npc_->ServerHitters() : nullptr};
}

bool NpcCombatController::IsTargetValid(const PlayerStatsOnline* captain) const {
  return captain && Eyes().Sees(*captain) && !HarborZone::Contains(captain->object()) && !IsSpared(*captain);
}

bool NpcCombatController::IsSpared(const PlayerStatsOnline& captain) const {
  const auto& here = *Sibling<MapLocationOnline>();
  const bool isInSafeWaters =
      MapRulesOnline::IsPveMap(here.mapNumber, here.mapLayer) && !MapRulesOnline::IsBonusMap(here.mapNumber);
  return (hasKrakenAttack || npc_->IsAdmiral()) && isInSafeWaters &&
         !npc_->ServerHitters().Has(captain.identity());
}

std::vector<PlayerStatsOnline*> NpcCombatController::PlayersInAttackRange() const {
  const auto* own = Sibling<MapLocationOnline>();
  const Lookout eyes = Eyes();
  std::vector<PlayerStatsOnline*> found;
  for (const auto* player : MapContents::GetPlayersOnMap(own->mapNumber, own->mapLayer)) {
    auto* captain = player->object().Get<PlayerStatsOnline>();
    if (captain && eyes.Reaches(*captain) && IsTargetValid(captain)) found.push_back(captain);
  }
  return found;
}

// ---- When

void NpcCombatController::Tick() {
  if (Sibling<ShipMovement>()->IsPerfAsleep() && !target_) return;
  if (!IsEnabled() || npc_->currentHp < 1) {
    target_ = nullptr;
    return;
  }
  const double now = Clock::Current().NetworkTime();
  const Lookout eyes = Eyes();
  if (!IsTargetValid(target_.Get())) target_ = nullptr;
  if (detectionRange > 0 && (!target_ || !eyes.Reaches(*target_)))
    target_ = eyes.Choose([this](const PlayerStatsOnline& captain) { return IsTargetValid(&captain); });
  if (!target_ || now < nextAttackTime_) return;
  // An admiral spreads its shots over all who are in range.
  if (const auto captains = npc_->IsAdmiral() ? PlayersInAttackRange() : std::vector<PlayerStatsOnline*>();
      !captains.empty())
    target_ = captains[Random::Current().Whole(0, static_cast<int32_t>(captains.size()))];
  if (!eyes.Reaches(*target_)) return;

  constexpr double kHair = 0.01;  // by which the sum of some intervals may miss the cooldown
  nextAttackTime_ = now + attackCooldown - kHair;
  constexpr float kAfterwards = 0.5f;  // it lies still until its next shot
  if (auto* patrol = Sibling<NpcPatrolController>()) patrol->ServerPausePatrol(attackCooldown + kAfterwards);
  ServerAttackRoutine(*target_);
  if (hasKrakenAttack) ServerKrakenExtraSlams(*target_);
}

void NpcCombatController::ServerKrakenExtraSlams(const PlayerStatsOnline& mainTarget) {
  constexpr float kAnother = 0.45f, kAThird = 0.8f;
  Random& random = Random::Current();
  const float draw = random.UnitBelowOne();
  if (draw < kAnother) return;
  auto others = PlayersInAttackRange();
  std::erase(others, &mainTarget);
  for (int left = draw >= kAThird ? 2 : 1; left > 0 && !others.empty(); --left) {
    const auto chosen = others.begin() + random.Whole(0, static_cast<int32_t>(others.size()));
    ServerAttackRoutine(**chosen);
    others.erase(chosen);
  }
}

// ---- How

int32_t NpcCombatController::RollDamage() const {
  const auto [least, most] = std::minmax(minDamage, maxDamage);
  if (most > 0) return Random::Current().WholeInclusive(least, most);
  const AmmoDefinition* ammo = ContentOf<Catalogue<AmmoDefinition>>().Find(ammoDefinition);
  return ammo ? ammo->damagePerCannon : fallbackDamage;
}

Routine NpcCombatController::ServerAttackRoutine(ShotTarget aim) {
  const int32_t damage = RollDamage();
  const float flight = std::max(projectileDuration, 0.05f);
  npc_->ServerShowShot(aim.Get()->identity(), ammoDefinition, flight,
                       hasKrakenAttack ? Combatant::Weapon::Tentacle : Combatant::Weapon::Cannon);
  co_await GameSeconds{flight};
  auto* captain = static_cast<PlayerStatsOnline*>(aim.Get());
  if (!captain || !captain->IsAfloat()) co_return;

  // Its arm makes a splash of its own.
  captain->ServerTakeShot(damage, identity(), hasKrakenAttack ? std::string() : ammoDefinition);
  if (hasKrakenAttack) {
    if (auto* slow = captain->object().Get<PlayerSlowEffectOnline>()) slow->ServerApplySlow(0.55f, 3);
  }
}
