// What is bought outside the markets' goods: premium days, coins for money, and codes that give something
// away.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

struct PremiumDefinition {
  std::string premiumId;
  std::string displayName;
  std::string displayNameEnglish;
  int32_t days = 0;
  std::string icon;
};
JSON_RECORD(PremiumDefinition, premiumId, displayName, displayNameEnglish, days, icon)

struct CoinPackageDefinition {
  std::string packId;
  std::string displayName;
  std::string displayNameEnglish;
  std::string icon;
  int32_t coinAmount = 50;
  std::string displayPriceHint;
};
JSON_RECORD(CoinPackageDefinition, packId, displayName, displayNameEnglish, icon, coinAmount,
            displayPriceHint)

struct RedeemItemReward {
  std::string itemId;  // ammunition, cannon, harpoon, sail or item
  int32_t amount = 1;
};
JSON_RECORD(RedeemItemReward, itemId, amount)

struct RedeemCodeDefinition {
  std::string code;
  std::string expiryDate;  // empty never expires
  int64_t goldReward = 0;
  int64_t pearlReward = 0;
  int32_t mojoReward = 0;
  int64_t coinReward = 0;
  std::vector<RedeemItemReward> itemRewards;
  std::string premiumRewardId;
  std::string description;
};
JSON_RECORD(RedeemCodeDefinition, code, expiryDate, goldReward, pearlReward, mojoReward, coinReward,
            itemRewards, premiumRewardId, description)
