#include "game/combat/ShotsInFlight.h"

#include <algorithm>

#include "base/Numbers.h"

uint32_t ShotsInFlight::Fire(Combatant& target, int32_t damage) {
  target.pendingDamage = SaturatingAdd(target.pendingDamage.Get(), damage);
  claims_[++last_] = {target, damage};
  return last_;
}

bool ShotsInFlight::Land(uint32_t shot) {
  const auto claim = claims_.extract(shot);
  if (!claim) return false;
  if (Combatant* target = claim.mapped().target.Get())
    target->pendingDamage = std::max(0, target->pendingDamage - claim.mapped().damage);
  return true;
}

void ShotsInFlight::DropAt(const Object& target) {
  std::vector<uint32_t> shots;
  for (const auto& [shot, claim] : claims_) {
    if (claim.target && &claim.target->object() == &target) shots.push_back(shot);
  }
  for (const uint32_t shot : shots) Land(shot);
}

void ShotsInFlight::DropAll() {
  while (!claims_.empty()) Land(claims_.begin()->first);
}
