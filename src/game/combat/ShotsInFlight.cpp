#include "game/combat/ShotsInFlight.h"

#include <algorithm>

#include "base/Numbers.h"

uint32_t ShotsInFlight::Fire(Combatant& target, int32_t damage) {
  target.pendingDamage = SaturatingAdd(target.pendingDamage.Get(), damage);
  claims_.emplace(++last_, Claim{target, damage});
  return last_;
}

bool ShotsInFlight::Land(uint32_t shot) {
  const auto claim = claims_.extract(shot);
  Combatant* target = claim ? claim.mapped().target.Get() : nullptr;
  if (!target) return false;
  target->pendingDamage = std::max(0, target->pendingDamage - claim.mapped().damage);
  return true;
}

void ShotsInFlight::DropAt(const Object& target) {
  std::vector<uint32_t> shots;
  for (const auto& [shot, claim] : claims_) {
    const Combatant* aim = claim.target.Get();
    if (aim && &aim->object() == &target) shots.push_back(shot);
  }
  for (const uint32_t shot : shots) Land(shot);
}

void ShotsInFlight::DropAll() {
  while (!claims_.empty()) Land(claims_.begin()->first);
}
