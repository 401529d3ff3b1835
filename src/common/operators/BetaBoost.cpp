/*
 * Scales amounts by multipliers that are asked of LiveConfig at each call, through one shared
 * template.
 */
#include "common/operators/BetaBoost.h"

#include "base/Numbers.h"
#include "common/operators/LiveConfig.h"

namespace {

template <class Whole>
Whole Boosted(Whole amount, int multiplier) {
  // Zero and negative amounts pass unscaled; 5 at a multiplier of 2 gives 10.
  return amount < 1 ? amount : SaturatingMultiply(amount, static_cast<Whole>(multiplier));
}

}  // namespace

int32_t BetaBoost::Xp(int32_t amount) {
  return Boosted(amount, LiveConfig::XpMultiplier());
}
int32_t BetaBoost::Loot(int32_t amount) {
  return Boosted(amount, LiveConfig::LootMultiplier());
}
int64_t BetaBoost::Loot(int64_t amount) {
  return Boosted(amount, LiveConfig::LootMultiplier());
}
int64_t BetaBoost::QuestCount(int64_t amount) {
  return Boosted(amount, LiveConfig::QuestStep());
}
