#pragma once

#include <cstdint>
#include <string>

#include "base/Json.h"

enum class AuctionItemType : int32_t { Ammo, Harpoon, Sail, Item, Cannon };
ENUM_NAMES(AuctionItemType, Ammo, Harpoon, Sail, Item, Cannon)

// One lot of the hourly auction. Names and icon are those of the goods.
struct AuctionDefinition {
  static constexpr bool kNamedByItsGoods = true;

  std::string itemId;
  std::string displayName;
  std::string icon;
  std::string nameKey;
  std::string description;
  AuctionItemType itemType = AuctionItemType::Ammo;
  int32_t amount = 100;
  int64_t startingBid = 1000;
  bool activeInAuction = true;
};
JSON_RECORD(AuctionDefinition, itemId, displayName, icon, nameKey, description, itemType, amount, startingBid,
            activeInAuction)
