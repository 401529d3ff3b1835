// One offer of a market. The form of its id says what is delivered: "ship_skin_101", "gold_deck_3",
// "gunner_support", "premium_7", a starter pack, or the id of a cannon, an item and so on.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

enum class MarketCurrencyType : int32_t { Gold, Pearl, Coin };
ENUM_NAMES(MarketCurrencyType, Gold, Pearl, Coin)

struct MarketItemText {
  std::string lang;  // "de"; empty for all that have none of their own
  std::string text;
};
JSON_RECORD(MarketItemText, lang, text)

struct MarketItemDefinition {
  static constexpr bool kNamedByItsGoods = true;

  std::string itemId;
  // Names and icon are those of the goods; only what no other catalogue describes has its own.
  std::string displayName;
  std::string displayNameEnglish;
  std::string icon;
  std::string nameKey;
  std::string description;
  std::string descriptionEnglish;
  std::string descriptionKey;
  MarketCurrencyType currencyType = MarketCurrencyType::Gold;
  int64_t price = 100;
  int32_t amountPerPurchase = 1;
  bool outOfStock = false;
  int32_t rotationGroup = -1;  // below 0 it is always there
  bool isNew = false;
  bool isDeal = false;
  std::string badge;                             // what it is worth, in a word: "3X"
  std::vector<MarketItemText> liveDescriptions;  // what operators say of it while the server runs
};
JSON_RECORD(MarketItemDefinition, itemId, displayName, displayNameEnglish, icon, nameKey, description,
            descriptionEnglish, descriptionKey, currencyType, price, amountPerPurchase, outOfStock,
            rotationGroup, isNew, isDeal, badge, liveDescriptions)
