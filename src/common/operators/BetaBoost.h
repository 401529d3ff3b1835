// Rewards as the operator's live settings multiply them.
#pragma once

#include <cstdint>

class BetaBoost {
 public:
  static int32_t Xp(int32_t amount);
  static int32_t Loot(int32_t amount);
  static int64_t Loot(int64_t amount);
  static int64_t QuestCount(int64_t amount);
};
