#include "game/combat/VolleyReload.h"

float VolleyReload(std::span<const CannonGroup> cannons, const AmmoDefinition* ammo,
                   float castleMinusSeconds) {
  double weights = 0, shotsPerSecond = 0;
  for (const auto& [cannon, count] : cannons) {
    if (!cannon || count < 1) continue;
    const double damage = ammo ? std::max(1, cannon->DamageWith(*ammo)) : 1;
    const double weight = count * damage * std::max(1, cannon->hitChancePercent);
    weights += weight;
    shotsPerSecond += weight / std::max(0.1f, CastleReload(cannon->reloadSeconds, castleMinusSeconds));
  }
  return shotsPerSecond > 0 ? static_cast<float>(weights / shotsPerSecond) : 7;
}
