#include "game/progression/TrophyBonusManager.h"

#include <algorithm>

#include "base/Numbers.h"
#include "engine/Object.h"
#include "game/progression/PlayerTrophyOnline.h"

float TrophyBonusManager::GetBonusPercent(const Object& captain, TrophyStat stat) {
  const auto* trophies = captain.Get<PlayerTrophyOnline>();
  return trophies ? trophies->SumSlottedBonus(stat) : 0;
}

int64_t TrophyBonusManager::Boost(const Object& captain, TrophyStat stat, int64_t amount) {
  const float percent = amount < 1 ? 0 : GetBonusPercent(captain, stat);
  return percent <= 0 ? amount
                      : RoundHalfEven<int64_t>((double{percent} / 100 + 1) * static_cast<double>(amount));
}

int32_t TrophyBonusManager::Boost(const Object& captain, TrophyStat stat, int32_t amount) {
  return static_cast<int32_t>(std::min<int64_t>(Boost(captain, stat, int64_t{amount}), INT32_MAX));
}

int32_t TrophyBonusManager::Reduce(const Object& captain, TrophyStat stat, int32_t amount) {
  constexpr float kMostPercent = 50;
  const float percent = amount < 1 ? 0 : GetBonusPercent(captain, stat);
  return percent <= 0 ? amount : ScaleHalfEven(amount, 1 - std::min(percent, kMostPercent) / 100);
}
