#include "game/combat/ShipAttackPower.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/Databases.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/combat/VolleyReload.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/npc/PlayerBonusMapOnline.h"

int64_t ShipAttackPower::WithBonuses(const Object& ship, int64_t damage) {
  constexpr float kGunner = 1.05f;
  const auto* buffs = ship.Get<PlayerTimedBuffOnline>();
  if (buffs && buffs->hasGunnerSupport) damage = ScaleHalfEven(damage, kGunner);
  const auto* bonusMaps = ship.Get<PlayerBonusMapOnline>();
  for (const float percent : {PlayerCastleOnline::Get(ship, CastleStat::DamagePercent),
                              bonusMaps ? bonusMaps->DamageBonusPercent() : 0}) {
    if (percent > 0) damage = ScaleHalfEven(damage, percent / 100 + 1);
  }
  return damage;
}

ShipAttackPower ShipAttackPower::Compute(const Object& ship, const AmmoDefinition* ammo) {
  ShipAttackPower power;
  const auto* cannons = ship.Get<PlayerCannonInventoryOnline>();
  if (!cannons) return power;
  const auto* magazine = ship.Get<PlayerAmmoInventoryOnline>();
  power.ammo = ammo ? ammo : magazine ? AmmoDatabase::GetAmmo(magazine->selectedAmmoId.Get()) : nullptr;
  const AmmoDefinition blank = {.damagePerCannon = 0};
  const float castle = PlayerCastleOnline::Get(ship, CastleStat::CannonReloadSeconds);
  const auto* buffs = ship.Get<PlayerTimedBuffOnline>();
  for (const auto& [cannonId, count] : cannons->equippedCannons) {
    const CannonDefinition* cannon = CannonDatabase::GetCannon(cannonId);
    if (!cannon || count < 1) continue;
    const float reload =
        CastleReload(cannon->reloadSeconds, castle) * (buffs ? buffs->GetReloadMultiplier() : 1);
    const bool isFirst = !std::exchange(power.anyCannon, true);
    power.damage += int64_t{count} * cannon->DamageWith(power.ammo ? *power.ammo : blank);
    power.bestRange = std::max(power.bestRange, cannon->range);
    power.worstRange = isFirst ? cannon->range : std::min(power.worstRange, cannon->range);
    power.bestReload = isFirst ? reload : std::min(power.bestReload, reload);
    power.worstReload = std::max(power.worstReload, reload);
  }
  power.damage = WithBonuses(ship, power.damage);
  return power;
}

std::string ShipAttackPower::FormatDamage(int64_t damage) {
  return Grouped(damage) + "+";
}

std::string ShipAttackPower::FormatRange(const ShipAttackPower& power) {
  if (!power.anyCannon) return "-";
  const bool differ = power.worstRange < power.bestRange - 0.01f;
  return (differ ? Decimal(power.worstRange) + "–" : "") + Decimal(power.bestRange) + "+(m)";
}

std::string ShipAttackPower::FormatReload(const ShipAttackPower& power) {
  if (!power.anyCannon) return "-";
  const bool differ = power.worstReload > power.bestReload + 0.001f;
  return Decimal(power.bestReload, "0.##") + (differ ? "–" + Decimal(power.worstReload, "0.##") : "") +
         "+(s)";
}
