#include "game/combat/ShotsInFlight.h"

#include <algorithm>

#include "base/Numbers.h"

uint32_t ShotsInFlight::Fire(Combatant& target, int32_t damage) {
  target.pendingDamage = SaturatingAdd(target.pendingDamage.Get(), damage);
  claims_[++last_] = {target, damage};
  return last_;
}

void ShotsInFlight::Land(uint32_t shot) {
  const auto claim = claims_.extract(shot);
  if (!claim) return;
  if (Combatant* target = claim.mapped().target.Get())
    target->pendingDamage = std::max(0, target->pendingDamage - claim.mapped().damage);
}

void ShotsInFlight::DropAll() {
  while (!claims_.empty()) Land(claims_.begin()->first);
}
