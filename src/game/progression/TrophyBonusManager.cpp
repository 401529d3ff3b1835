#include "game/progression/TrophyBonusManager.h"

#include <algorithm>

#include "base/Numbers.h"
#include "engine/Object.h"
#include "game/progression/PlayerTrophyOnline.h"

float TrophyBonusManager::GetBonusPercent(const Object& captain, std::string_view statKey) {
  const auto* trophies = captain.Get<PlayerTrophyOnline>();
  return trophies ? trophies->SumSlottedBonus(statKey) : 0;
}

int64_t TrophyBonusManager::Boost(const Object& captain, std::string_view statKey, int64_t amount) {
  const float percent = amount < 1 ? 0 : GetBonusPercent(captain, statKey);
  return percent <= 0 ? amount
                      : RoundHalfEven<int64_t>((double{percent} / 100 + 1) * static_cast<double>(amount));
}

int32_t TrophyBonusManager::Boost(const Object& captain, std::string_view statKey, int32_t amount) {
  return static_cast<int32_t>(std::min<int64_t>(Boost(captain, statKey, int64_t{amount}), INT32_MAX));
}

int32_t TrophyBonusManager::Reduce(const Object& captain, std::string_view statKey, int32_t amount) {
  constexpr float kMostPercent = 50;
  const float percent = amount < 1 ? 0 : GetBonusPercent(captain, statKey);
  return percent <= 0 ? amount : ScaleHalfEven(amount, 1 - std::min(percent, kMostPercent) / 100);
}
