#include "game/economy/MarketRules.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "game/economy/CountryShips.h"

namespace {

constexpr int64_t kMost = std::numeric_limits<int64_t>::max();

UtcTime At(std::string_view text) {
  return ParseTime(text, "yyyy-MM-dd HH:mm:ss").value();
}

TEST(MarketPriceMath, RefusesWhatCannotBePaid) {
  EXPECT_EQ(MarketPriceMath::TryTotal(1, 999), 999);
  EXPECT_EQ(MarketPriceMath::TryTotal(kMost, 2), std::nullopt);
  EXPECT_EQ(MarketPriceMath::TryTotal(0, 5), std::nullopt);
  EXPECT_EQ(MarketPriceMath::TryDiscount(999, 0.1f), 900);
  EXPECT_EQ(MarketPriceMath::TryDiscount(1000, 0.7f), 300);
  EXPECT_EQ(MarketPriceMath::TryDiscount(1000, 1), std::nullopt);
  EXPECT_EQ(MarketPriceMath::TryDiscount(1000, std::nanf("")), std::nullopt);
  EXPECT_EQ(MarketPriceMath::TryDiscount(0, 0.1f), std::nullopt);
}

TEST(MarketPurchaseRules, LimitsByTheFormOfTheId) {
  Catalogue<StarterPackDefinition> packs("packs");
  packs.Add({.packId = "kraken_pack"});
  const auto most = [&](std::string id) {
    return MarketPurchaseRules::MaximumQuantity({.itemId = id}, packs);
  };
  for (const char* single :
       {"", "ship_skin_101", "gold_deck_1", "elite_deck_8", "gunner_support", "kraken_pack"}) {
    EXPECT_EQ(most(single), 1) << single;
  }
  EXPECT_EQ(most("powder"), 999);
  EXPECT_EQ(MarketPurchaseRules::WeeklyLimit("cannon_60"), 10);
  EXPECT_EQ(MarketPurchaseRules::WeeklyLimit("cannon55_pack_5"), 1);
  EXPECT_EQ(MarketPurchaseRules::WeeklyLimit("cannon_55"), 0);
  EXPECT_EQ(MarketPurchaseRules::WeekIndex(At("2024-01-07 23:59:59")), 0);
  EXPECT_EQ(MarketPurchaseRules::WeekIndex(At("2024-01-08 00:00:00")), 1);
}

TEST(VipRotation, BringsEachGroupEveryThirdWeek) {
  const UtcTime start = VipRotation::EpochUtc;
  EXPECT_EQ(start, At("2026-11-15 21:00:00"));
  EXPECT_EQ(VipRotation::GroupOf(VipRotation::WeekIndex(start - 1s)), 2);
  const MarketItemDefinition second{.rotationGroup = 4}, always{};
  EXPECT_FALSE(VipRotation::IsAvailable(second, start));
  EXPECT_TRUE(VipRotation::IsAvailable(second, start + VipRotation::Week));
  EXPECT_TRUE(VipRotation::IsAvailable(always, start));
  EXPECT_EQ(VipRotation::TimeUntilAvailable(second, start + 24h), VipRotation::Week - 24h);
  EXPECT_EQ(VipRotation::TimeUntilAvailable(second, start + 2 * VipRotation::Week), 2 * VipRotation::Week);
  EXPECT_EQ(VipRotation::TimeLeftThisWeek(start + 1h), VipRotation::Week - 1h);
}

TEST(CountryShips, KeepTheirRange) {
  EXPECT_EQ(CountryShips::CodeOf(316), "eu");
  EXPECT_EQ(CountryShips::CodeOf(349), "");
  EXPECT_TRUE(CountryShips::IsCountryItem("ship_skin_349"));
  EXPECT_FALSE(CountryShips::IsCountryItem("ship_skin_350"));
  EXPECT_FALSE(CountryShips::IsCountryItem("ship_skin_30x"));
}

}  // namespace
