// What the trophies on a captain's shelves do for the ship. Works on the server.
#pragma once

#include <cstdint>

#include "common/content/TrophyDefinition.h"

class Object;

struct TrophyBonusManager {
  // The amount, raised by the percent that the trophies give for that stat.
  static int64_t Boost(const Object& captain, TrophyStat stat, int64_t amount);
  static int32_t Boost(const Object& captain, TrophyStat stat, int32_t amount);
  // The amount, lowered by that percent, at most by half.
  static int32_t Reduce(const Object& captain, TrophyStat stat, int32_t amount);
  static float GetBonusPercent(const Object& captain, TrophyStat stat);
};
