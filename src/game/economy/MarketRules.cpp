/*
 * Decides what a purchase costs, how many one may buy, and in which weeks an offer is there. The
 * functions keep no state: callers pass in the time, so one moment gives the same answer to all of
 * them. Two week counts exist side by side, one for purchase limits and one for the VIP rotation,
 * with different starts, and must not be mixed.
 */
#include "game/economy/MarketRules.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/Goods.h"
#include "common/localization/HudUi.h"

std::optional<int64_t> MarketPriceMath::TryTotal(int64_t unitPrice, int32_t quantity) {
  if (unitPrice < 1 || quantity < 1) return std::nullopt;
  return CheckedMultiply<int64_t>(unitPrice, quantity);
}

std::optional<int64_t> MarketPriceMath::TryDiscount(int64_t total, float ratio) {
  // Written as a negated range so that a ratio that is not a number fails too.
  if (total < 1 || !(ratio >= 0 && ratio < 1)) return std::nullopt;
  return Discounted(total, ratio);
}

int32_t MarketPurchaseRules::MaximumQuantity(const MarketItemDefinition& item,
                                             const Catalogue<StarterPackDefinition>& packs) {
  const std::string_view id = item.itemId;
  const auto goods = Goods::ByForm(id);
  const bool isSingle = id.empty() || packs.Has(id) ||
                        (goods && (goods->kind == Goods::ShipSkin || goods->kind == Goods::Deck ||
                                   goods->id == "gunner_support"));
  return isSingle ? 1 : 999;
}

int32_t MarketPurchaseRules::WeeklyLimit(std::string_view itemId) {
  // An exact match, while the packs below go by prefix: "starter_pack_2" is limited to 1.
  if (itemId == "cannon_60") return 10;
  for (const std::string_view pack : {"pearl_pack_", "starter_pack_", "cannon55_pack_"}) {
    if (itemId.starts_with(pack)) return 1;
  }
  return 0;
}

int32_t MarketPurchaseRules::WeekIndex(UtcTime now) {
  constexpr auto kFirstMonday = std::chrono::sys_days(std::chrono::January / 1 / 2024);
  // Day 6 after the first Monday gives 6 / 7 = 0, day 7 gives 1.
  return static_cast<int32_t>((std::chrono::floor<std::chrono::days>(now) - kFirstMonday).count() / 7);
}

std::string MarketPurchaseRules::WeeklyKey(std::string_view itemId, int32_t week) {
  return "WeeklyBuy_" + std::string(itemId) + "_" + std::to_string(week);
}

int64_t VipRotation::WeekIndex(UtcTime now) {
  return std::chrono::floor<std::chrono::weeks>(now - EpochUtc).count();
}

int32_t VipRotation::GroupOf(int64_t weekIndex) {
  const auto rest = static_cast<int32_t>(weekIndex % Groups);
  // The remainder of a negative week is negative in C++: -1 % 3 is -1, which becomes group 2.
  return rest < 0 ? rest + Groups : rest;
}

bool VipRotation::IsAvailable(const MarketItemDefinition& item, UtcTime now) {
  return !Rotates(item) || item.rotationGroup % Groups == GroupOf(WeekIndex(now));
}

UtcTime::duration VipRotation::TimeLeftThisWeek(UtcTime now) {
  return EpochUtc + (WeekIndex(now) + 1) * Week - now;
}

UtcTime::duration VipRotation::TimeUntilAvailable(const MarketItemDefinition& item, UtcTime now) {
  if (IsAvailable(item, now)) return {};
  const int64_t week = WeekIndex(now);
  // In week 4 (group 1), an item of group 0 gives GroupOf(-1) = 2, so it returns at the start of
  // week 6.
  return EpochUtc + (week + GroupOf(item.rotationGroup - GroupOf(week))) * Week - now;
}

std::string VipRotation::Format(UtcTime::duration span) {
  const auto text = [](std::string_view turkish, std::string_view english, int64_t first, int64_t second) {
    return ::Format(HudUi::L(turkish, english), first, second);
  };
  const int64_t minutes = std::max<int64_t>(0, std::chrono::floor<std::chrono::minutes>(span).count());
  const int64_t hours = minutes / 60, days = hours / 24;
  if (days > 0) return text("{0} gün {1} saat", "{0}d {1}h", days, hours % 24);
  if (hours > 0) return text("{0} saat {1} dk", "{0}h {1}m", hours, minutes % 60);
  // Less than a minute, or a span already over, reads as 1 minute, not 0.
  return text("{0} dk", "{0}m", std::max<int64_t>(1, minutes), 0);
}
