// The rules that every buyer and every market window share.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/Time.h"
#include "common/content/Catalogue.h"
#include "common/content/MarketItemDefinition.h"
#include "common/content/StarterPackDefinition.h"

struct MarketPriceMath {
  // Nothing for a price or quantity below 1 and for a total that does not fit.
  static std::optional<int64_t> TryTotal(int64_t unitPrice, int32_t quantity);
  // A ratio of 0.1 takes off 10 %; the rest is rounded up. Nothing unless 0 ≤ ratio < 1 and total ≥ 1.
  static std::optional<int64_t> TryDiscount(int64_t total, float ratio);
};

struct MarketPurchaseRules {
  static int32_t MaximumQuantity(const MarketItemDefinition& item,
                                 const Catalogue<StarterPackDefinition>& packs);
  // How many a player may buy in a week; 0 has no limit.
  static int32_t WeeklyLimit(std::string_view itemId);
  // Weeks begin on Monday, 00:00 UTC.
  static int32_t WeekIndex(UtcTime now);
  static std::string WeeklyKey(std::string_view itemId, int32_t week);
};

// Offers of a rotation group are there every third week. These weeks begin on Monday in Turkish time.
struct VipRotation {
  static constexpr int32_t Groups = 3;
  static constexpr UtcTime EpochUtc = std::chrono::sys_days(std::chrono::November / 15 / 2026) + 21h;
  static constexpr UtcTime::duration Week = std::chrono::days(7);

  static int64_t WeekIndex(UtcTime now);
  static int32_t GroupOf(int64_t weekIndex);
  static bool Rotates(const MarketItemDefinition& item) { return item.rotationGroup >= 0; }
  static bool IsAvailable(const MarketItemDefinition& item, UtcTime now);
  static bool IsBuyable(const MarketItemDefinition& item, UtcTime now) {
    return !item.outOfStock && IsAvailable(item, now);
  }
  static UtcTime::duration TimeLeftThisWeek(UtcTime now);
  // Zero for what is there.
  static UtcTime::duration TimeUntilAvailable(const MarketItemDefinition& item, UtcTime now);
  // "2d 5h", "5h 12m" or "12m", in the player's language.
  static std::string Format(UtcTime::duration span);
};
