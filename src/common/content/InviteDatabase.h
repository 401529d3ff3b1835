// The rules of invites: who counts as a friend won, and what inviter and newcomer get.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

struct InviteDatabase {
  static constexpr int32_t MaxTiers = 30;

  struct ItemAmount {
    std::string itemId;
    int32_t amount = 1;
  };
  struct Reward {
    int64_t gold = 0;
    int64_t pearl = 0;
    std::vector<ItemAmount> items;
    int32_t specialSkinId = 0;
  };
  struct Tier {
    int32_t friends = 1;
    Reward reward;
  };

  int32_t requiredLevel = 5;
  int32_t codeEntryHours = 72;
  std::string shareUrl;  // the operator's setting goes before it
  Reward welcomeReward;
  std::vector<Tier> tiers;
  std::string buttonIcon;

  int32_t TierCount() const { return std::min(static_cast<int32_t>(tiers.size()), MaxTiers); }
  const Tier* GetTier(int32_t index) const {
    return index >= 0 && index < TierCount() ? &tiers[index] : nullptr;
  }
  int32_t GoalFriends() const { return TierCount() == 0 ? 0 : tiers[TierCount() - 1].friends; }
};
JSON_RECORD(InviteDatabase::ItemAmount, itemId, amount)
JSON_RECORD(InviteDatabase::Reward, gold, pearl, items, specialSkinId)
JSON_RECORD(InviteDatabase::Tier, friends, reward)
JSON_RECORD(InviteDatabase, requiredLevel, codeEntryHours, shareUrl, welcomeReward, tiers, buttonIcon)
