// One tier of the towers that defend an island.
#pragma once

#include <cstdint>
#include <string>

#include "base/Json.h"

struct IslandTowerDefinition {
  int32_t towerTier = 0;
  std::string towerName;  // the same in every language
  std::string towerIcon;
  int32_t maxHp = 0;
  int32_t damage = 0;
  float reloadTime = 0;
  int64_t goldCost = 0;
  int64_t pearlCost = 0;
  int32_t buildMinutes = 0;
  float attackRange = 10;
  float detectionRange = 14;
  std::string ammoDefinition;  // how its shots look
};
JSON_RECORD(IslandTowerDefinition, towerTier, towerName, towerIcon, maxHp, damage, reloadTime, goldCost,
            pearlCost, buildMinutes, attackRange, detectionRange, ammoDefinition)
