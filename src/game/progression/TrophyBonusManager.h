// What a captain's trophies do for the ship. Nobody has any yet.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/Object.h"

struct TrophyBonusManager {
  // The amount, raised by the percent that the trophies give for that stat.
  static int64_t Boost(const Object& /*captain*/, std::string_view /*statKey*/, int64_t amount) {
    return amount;
  }
  // The amount, lowered by that percent, at most by half.
  static int32_t Reduce(const Object& /*captain*/, std::string_view /*statKey*/, int32_t amount) {
    return amount;
  }
  static float GetBonusPercent(const Object& /*captain*/, std::string_view /*statKey*/) { return 0; }
};
