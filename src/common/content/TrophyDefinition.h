// Trophies reward long-running counters. One stands in a slot of its shelf and raises one of the ship's
// stats.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"
#include "base/Numbers.h"

enum class TrophyStat : int32_t {
  None,  // no trophy's
  MonsterDamagePercent,
  NpcDamagePercent,
  PlayerDamagePercent,
  DamageTakenReductionPercent,
  MaxHpFlat,
  ChestRewardPercent,
  PlayerDamageTakenReductionPercent,
  NpcGoldPercent,
  QuestXpPercent,
  SpeedPercent,
  BpPercent,
  BoardingStealBonusPercent
};
ENUM_NAMES(TrophyStat, MonsterDamagePercent, NpcDamagePercent, PlayerDamagePercent,
           DamageTakenReductionPercent, MaxHpFlat, ChestRewardPercent, PlayerDamageTakenReductionPercent,
           NpcGoldPercent, QuestXpPercent, SpeedPercent, BpPercent, BoardingStealBonusPercent)

// 0 of a currency is not charged.
struct TrophySlotCost {
  int64_t goldCost = 0;
  int64_t pearlCost = 0;
  int64_t coinCost = 0;
};
JSON_RECORD(TrophySlotCost, goldCost, pearlCost, coinCost)

struct TrophyShelfDefinition {
  std::string shelfId;
  std::string displayName;
  std::string displayNameEnglish;
  std::vector<TrophySlotCost> slots = std::vector<TrophySlotCost>(3);  // the price of activating each
  std::vector<TrophySlotCost> levelUpCosts;                            // the same for every slot

  int32_t SlotCount() const { return static_cast<int32_t>(slots.size()); }
  int32_t MaxSlotLevel() const { return static_cast<int32_t>(levelUpCosts.size()) + 1; }
  // Null when there is no such slot or level.
  const TrophySlotCost* GetNextLevelCost(int32_t slotIndex, int32_t currentLevel) const {
    const auto& costs = currentLevel > 0 ? levelUpCosts : slots;
    const int64_t place = currentLevel > 0 ? int64_t{currentLevel} - 1 : slotIndex;
    return place >= 0 && place < std::ssize(costs) ? &costs[place] : nullptr;
  }
};
JSON_RECORD(TrophyShelfDefinition, shelfId, displayName, displayNameEnglish, slots, levelUpCosts)

struct TrophyRequirement {
  std::string requirementKey;  // a progress key
  std::string displayText;
  std::string displayTextEnglish;
  int32_t requiredCount = 1;
};
JSON_RECORD(TrophyRequirement, requirementKey, displayText, displayTextEnglish, requiredCount)

struct TrophyLevelEffect {
  std::string effectDescription;  // instead of the trophy's effectText
  int64_t pearlCost = 0;          // level 1 is free
  float bonusValue = 0;
};
JSON_RECORD(TrophyLevelEffect, effectDescription, pearlCost, bonusValue)

struct TrophyDefinition {
  std::string trophyId;
  std::string displayName;
  std::string displayNameEnglish;
  std::string icon;
  std::string description;
  std::string shelfId;
  TrophyStat statKey = TrophyStat::None;
  // What the stat is, with {0} for the value: "Alınan hasar −%{0}".
  std::string effectText;
  std::string effectTextEnglish;
  std::vector<TrophyRequirement> unlockRequirements;  // players' counters are stored in this order
  std::vector<TrophyLevelEffect> levels;

  int32_t MaxLevel() const { return static_cast<int32_t>(levels.size()); }
  // What it costs to raise it.
  int64_t PearlsFor(int32_t fromLevel, int32_t toLevel) const {
    int64_t pearls = 0;
    for (int32_t next = fromLevel; next < toLevel; ++next)
      pearls = SaturatingAdd(pearls, std::max<int64_t>(0, levels[static_cast<size_t>(next)].pearlCost));
    return pearls;
  }
};
JSON_RECORD(TrophyDefinition, trophyId, displayName, displayNameEnglish, icon, description, shelfId, statKey,
            effectText, effectTextEnglish, unlockRequirements, levels)
