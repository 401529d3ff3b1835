// What a volley does. Its damage is settled when it leaves the ship, and done when it lands.
#include <algorithm>

#include "base/Numbers.h"
#include "base/Random.h"
#include "common/Captain.h"
#include "common/content/Catalogue.h"
#include "common/content/PlayerShipTemplate.h"
#include "common/operators/BetaBoost.h"
#include "game/combat/CannonSalvoAccuracy.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerDizzyEffectOnline.h"
#include "game/combat/PlayerFreezeEffectOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PvpFarmGuard.h"
#include "game/combat/ShipAttackPower.h"
#include "game/combat/ShipSkinBonusManager.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/progression/TrophyBonusManager.h"

using Kind = Combatant::Kind;

namespace {
constexpr float kPowder = 1.1f;
}

// ---- Leaving

int32_t PlayerCombatOnline::CalculateGroupDamage(const std::vector<CannonGroup>& cannons,
                                                 const AmmoDefinition& ammo) const {
  CannonSalvoAccuracy salvo;
  for (const auto& [cannon, count] : cannons)
    salvo.Add(cannon->DamageWith(ammo), count, cannon->hitChancePercent);
  const auto most = static_cast<int32_t>(
      std::min<int64_t>(INT32_MAX, ShipAttackPower::WithBonuses(object(), ToWhole(salvo.RawDamage()))));
  const int32_t roll = Random::Current().WholeInclusive(ScaleHalfEven(most, damageVarianceMinRatio), most);
  const float percent = salvo.HitPercent() + PlayerCastleOnline::Get(object(), CastleStat::HitChancePercent);
  return std::max(0, ScaleHalfEven(roll, Clamp01(percent / 100)));
}

int32_t PlayerCombatOnline::WithTargetBonuses(int32_t damage, const Combatant& target) const {
  if (target.kind() == Kind::Tower) return damage;
  const bool isNpc = target.kind() == Kind::NpcShip;
  damage = TrophyBonusManager::Boost(
      object(), isNpc ? TrophyStat::NpcDamagePercent : TrophyStat::PlayerDamagePercent, damage);
  const auto* skin = Sibling<ShipSkinBonusManager>();
  if (!skin) return damage;
  return ScaleHalfEven(damage, isNpc ? skin->GetNpcDamageMultiplier() : skin->GetPlayerDamageMultiplier());
}

void PlayerCombatOnline::Fire(Combatant& target, std::vector<CannonGroup> cannons,
                              const AmmoDefinition& ammo) {
  Volley volley{.target = target,
                .damage = CalculateGroupDamage(cannons, ammo),
                .cannons = std::move(cannons),
                .ammo = ammo};
  if (target.kind() == Kind::NpcShip) volley.damage = ScaleHalfEven(volley.damage, ammo.npcDamageMultiplier);
  if (auto* stealth = Sibling<PlayerStealthOnline>()) stealth->ServerBreakInvisible();
  auto* items = Sibling<PlayerItemInventoryOnline>();
  volley.powder = items && items->ServerConsumePowder();
  if (volley.powder) volley.damage = ScaleHalfEven(volley.damage, kPowder);
  volley.critical = Random::Current().Chance(
      critChance + PlayerCastleOnline::Get(object(), CastleStat::CritChancePercent) / 100);
  if (volley.critical) volley.damage = ScaleHalfEven(volley.damage, critMultiplier);
  volley.damage = WithTargetBonuses(volley.damage, target);
  if (auto* captain = CastComponent<PlayerStatsOnline>(&target)) {
    const auto reduced = captain->ServerLockIncomingDamage(volley.damage, &identity());
    volley.damage = reduced.amount;
    volley.shield = reduced.shieldUsed;
  }
  volley.shot = shotsInFlight.Fire(target, volley.damage);
  target.ServerOnVolley(lastVolleyReload);
  Sibling<Combatant>()->ServerShowShot(target.identity(), ammo.ammoId, projectileFlyDuration,
                                       Combatant::Weapon::Broadside);
  ApplyHitAfterProjectile(std::move(volley));
}

// ---- Landing

Routine PlayerCombatOnline::ApplyHitAfterProjectile(Volley volley) {
  co_await GameSeconds{projectileFlyDuration};
  Combatant* target = volley.target.Get();
  if (shotsInFlight.Land(volley.shot) && target && target->currentHp > 0 && !target->IsFriendOf(object()))
    Land(volley, *target);
}

void PlayerCombatOnline::Land(const Volley& volley, Combatant& target) {
  const Vec2 place = target.object().position().Flat();
  auto* captain = CastComponent<PlayerStatsOnline>(&target);
  const int32_t lost = captain ? captain->ServerTakeDamage(volley.damage, &identity(), true)
                               : target.ServerTakeDamage(volley.damage, &identity());
  target.ServerOnVolley(lastVolleyReload);
  serverHitLanded.Raise(target, volley.damage);
  if (captain && captain->isDead)
    ServerOnPlayerKilledByMe(*captain);
  else if (captain)
    UpsetCrew(*captain, volley.ammo);
  GiveShotRewards(volley, target);

  Sibling<Combatant>()->ServerShowImpact(
      {place, lost, volley.ammo.ammoId, volley.powder, volley.shield, volley.critical, target.currentHp < 1},
      &target);
}

void PlayerCombatOnline::UpsetCrew(PlayerStatsOnline& victim, const AmmoDefinition& ammo) const {
  const PlayerShipTemplate& rules = ContentOf<PlayerShipTemplate>();
  Random& random = Random::Current();
  auto* freeze = victim.object().Get<PlayerFreezeEffectOnline>();
  auto* dizzy = victim.object().Get<PlayerDizzyEffectOnline>();
  if (freeze && ammo.ammoId == "Ammo_Ice" && random.Chance(rules.iceFreezeChance / 100))
    freeze->ServerApplyFreeze(rules.iceFreezeDuration);
  if (dizzy && ammo.ammoId == "heartbreaker" && random.Chance(rules.heartbreakerDizzyChance / 100))
    dizzy->ServerApplyDizzy(rules.heartbreakerDizzyDuration);
}

// Each kind of cannon counts for itself, also for the guard against captains who feed each other.
void PlayerCombatOnline::GiveShotRewards(const Volley& volley, const Combatant& target) {
  auto* stats = Sibling<PlayerStatsOnline>();
  if (!stats) return;
  const Captain own = Captain::Of(object()), victim = Captain::Of(target.object());
  const float castle = PlayerCastleOnline::Get(object(), CastleStat::ElitePointPercent);
  int32_t xp = 0, elite = 0;
  for (const auto& [cannon, count] : volley.cannons) {
    if (own && victim && !PvpFarmGuard::Current().CountHit(own.account, victim.account)) continue;
    xp += BetaBoost::Xp(count * cannon->experiencePerCannonPerSalvo +
                        ScaleHalfEven(count, volley.ammo.experienceMultiplier));
    const int32_t points =
        count * cannon->elitePointPerCannonPerSalvo + ScaleHalfEven(count, volley.ammo.elitePointMultiplier);
    elite += castle > 0 ? ScaleHalfEven(points, castle / 100 + 1) : points;
  }
  stats->ServerAddXp(xp);
  stats->ServerAddElitePoint(elite);
}
