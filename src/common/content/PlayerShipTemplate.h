// What every player's ship starts from. The components of the ship copy their values from here.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

struct StartingAmmo {
  std::string ammoId;
  int32_t amount = 0;
};
JSON_RECORD(StartingAmmo, ammoId, amount)

struct PlayerShipTemplate {
  int32_t maxHp = 1000;
  std::vector<StartingAmmo> startingAmmo;  // the first one is selected

  float microCellsPerSecond = 7;
  float sailSpeedBonusScale = 0.005f;

  int32_t maxEquippedCannons = 105;
  int32_t maxEquippedSails = 3;
  int32_t maxEquippedPirates = 200;

  float projectileFlyDuration = 1.5f;
  float critChance = 0.08f;
  float critMultiplier = 1.25f;
  float damageVarianceMinRatio = 0.94f;
  float iceFreezeChance = 25;  // percent, as the next but one
  float iceFreezeDuration = 3;
  float heartbreakerDizzyChance = 100;
  float heartbreakerDizzyDuration = 6;

  int32_t healPerTick = 1000;
  int32_t johnHealPerTick = 2500;  // with a repairman, who also works by himself
  // At most so much under fire, or nobody would sink an equal who only repairs.
  int32_t healUnderFire = 1000;
  int32_t johnHealUnderFire = 2500;
  int32_t HealPerTick(bool hasRepairman, bool isUnderFire) const {
    const int32_t heal = hasRepairman ? johnHealPerTick : healPerTick;
    return isUnderFire ? std::min(heal, hasRepairman ? johnHealUnderFire : healUnderFire) : heal;
  }
  float tickSeconds = 3;

  float boardingRange = 4;
  float boardingHpThreshold = 0.3f;
  float stealPercent = 0.1f;
  int32_t npcHpPerDefensePower = 400;
  float npcBoardingLootBonus = 0.25f;
};
JSON_RECORD(PlayerShipTemplate, maxHp, startingAmmo, microCellsPerSecond, sailSpeedBonusScale,
            maxEquippedCannons, maxEquippedSails, maxEquippedPirates, projectileFlyDuration, critChance,
            critMultiplier, damageVarianceMinRatio, iceFreezeChance, iceFreezeDuration,
            heartbreakerDizzyChance, heartbreakerDizzyDuration, healPerTick, johnHealPerTick, healUnderFire,
            johnHealUnderFire, tickSeconds, boardingRange, boardingHpThreshold, stealPercent,
            npcHpPerDefensePower, npcBoardingLootBonus)
