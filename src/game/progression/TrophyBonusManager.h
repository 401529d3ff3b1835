// What the trophies on a captain's shelves do for the ship. Works on the server.
#pragma once

#include <cstdint>
#include <string_view>

class Object;

struct TrophyBonusManager {
  // The amount, raised by the percent that the trophies give for that stat.
  static int64_t Boost(const Object& captain, std::string_view statKey, int64_t amount);
  static int32_t Boost(const Object& captain, std::string_view statKey, int32_t amount);
  // The amount, lowered by that percent, at most by half.
  static int32_t Reduce(const Object& captain, std::string_view statKey, int32_t amount);
  static float GetBonusPercent(const Object& captain, std::string_view statKey);
};
