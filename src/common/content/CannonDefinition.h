// One kind of cannon, as the designers describe it.
#pragma once

#include <cstdint>
#include <string>

#include "common/content/AmmoDefinition.h"

struct CannonDefinition {
  std::string cannonId;
  std::string displayName;
  std::string displayNameEnglish;
  std::string nameKey;
  int32_t hitChancePercent = 45;  // the share of the damage that lands: shots never miss
  float range = 18;               // in units of CombatRange
  float reloadSeconds = 10;
  int32_t nonHollowAmmoDamageBonus = 0;
  int32_t hollowAmmoDamageBonus = 0;
  int32_t elitePointPerCannonPerSalvo = 0;
  int32_t experiencePerCannonPerSalvo = 0;
  std::string icon;

  int32_t DamageWith(const AmmoDefinition& ammo) const {
    return ammo.damagePerCannon + (ammo.isHollowAmmo ? hollowAmmoDamageBonus : nonHollowAmmoDamageBonus);
  }
};
JSON_RECORD(CannonDefinition, cannonId, displayName, displayNameEnglish, nameKey, hitChancePercent, range,
            reloadSeconds, nonHollowAmmoDamageBonus, hollowAmmoDamageBonus, elitePointPerCannonPerSalvo,
            experiencePerCannonPerSalvo, icon)
