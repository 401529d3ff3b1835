// The three castles that every player's ship carries, and the skills that are placed into their slots.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "base/Json.h"

// The ending of a name tells how the numbers in Skill::values count: as a percentage, in seconds,
// or as a flat amount.
enum class CastleStat : int32_t {
  BoardingDefensePercent,
  CritChancePercent,
  HitChancePercent,
  DamagePercent,
  RepairSpeedPercent,
  BoardingGoldPercent,
  DamageTakenReductionPercent,
  CannonReloadSeconds,
  MaxHpFlat,
  SpeedFlat,
  ElitePointPercent,
  DamagedSpeedFlat,
  VisionPercent,
  HarpoonRangePercent,
  HarpoonDamagePercent,
  HarpoonReloadSeconds,
  WeaponSlotsFlat
};
ENUM_NAMES(CastleStat, BoardingDefensePercent, CritChancePercent, HitChancePercent, DamagePercent,
           RepairSpeedPercent, BoardingGoldPercent, DamageTakenReductionPercent, CannonReloadSeconds,
           MaxHpFlat, SpeedFlat, ElitePointPercent, DamagedSpeedFlat, VisionPercent, HarpoonRangePercent,
           HarpoonDamagePercent, HarpoonReloadSeconds, WeaponSlotsFlat)

struct CastleDatabase {
  static constexpr int32_t CastleCount = 3;
  // Slots are numbered through all castles: 3 castles with 3 slots each make 0 to 8.
  static constexpr int32_t SlotsPerCastle = 3;
  static constexpr int32_t MaxLevel = 5;

  struct Castle {
    std::string id = "fore";
    std::string displayName = "Burun Kalesi";
    std::string displayNameEnglish = "Forecastle";
  };
  struct Skill {
    std::string id = "grappling_hook";
    std::string displayName = "Kanca";
    std::string displayNameEnglish = "Grappling Hook";
    std::string description = "Ele geçirilmeye karşı direnişi %{0} artırır.";
    std::string descriptionEnglish = "Raises resistance to boarding by {0}%.";
    int32_t castle = 0;
    std::string icon;
    CastleStat stat = CastleStat::BoardingDefensePercent;
    // One entry for each level up to MaxLevel, with level 1 at index 0. Until they are filled in,
    // all five are zero.
    std::vector<float> values = std::vector<float>(5);
    std::vector<int64_t> costs = std::vector<int64_t>(5);
  };

  bool active = true;
  // As many as CastleCount. Each starts with the defaults of Castle, so all three are the
  // forecastle until the content names them.
  std::vector<Castle> castles = std::vector<Castle>(3);
  // Append new skills and keep the order, or players would find other skills in place of their
  // own.
  std::vector<Skill> skills;  // players' skills are kept by the place in this list
  // Read through CostAt, level 1 costs 25000, level 3 costs 75000, and level 7 still 150000.
  std::vector<int64_t> slotCosts = {25000, 50000, 75000, 100000, 150000};
  int64_t activationCost = 15000;
  std::string panelBackground;
  std::string buttonIcon;

  int32_t SkillCount() const { return static_cast<int32_t>(skills.size()); }
  // Null for a place outside the list, which ValueAt accepts and counts as 0.
  const Skill* GetSkill(int32_t index) const {
    return index >= 0 && index < SkillCount() ? &skills[index] : nullptr;
  }
  // Slots 0 to 2 belong to castle 0, 3 to 5 to castle 1, and 6 to 8 to castle 2. The caller checks
  // the range first: slot 9 would give 3, which is no castle, and −1 would give 0, because the
  // division rounds towards zero.
  static int32_t CastleOfSlot(int32_t slot) { return slot / SlotsPerCastle; }
  // Levels beyond a list have its last entry; level 0 has nothing.
  static float ValueAt(const Skill* skill, int32_t level) {
    return skill ? AtLevel(skill->values, level) : 0;
  }
  static int64_t CostAt(const std::vector<int64_t>& costs, int32_t level) { return AtLevel(costs, level); }

 private:
  template <class T>
  static T AtLevel(const std::vector<T>& list, int32_t level) {
    // Both checks come before the index is worked out. An empty list would make the index wrap
    // around, and a negative level would turn into a huge size_t and pick the last entry. With
    // five entries, level 2 reads index 1, and level 7 is held to 5 and reads index 4.
    return list.empty() || level < 1 ? T{} : list[std::min<size_t>(level, list.size()) - 1];
  }
};
JSON_RECORD(CastleDatabase::Castle, id, displayName, displayNameEnglish)
JSON_RECORD(CastleDatabase::Skill, id, displayName, displayNameEnglish, description, descriptionEnglish,
            castle, icon, stat, values, costs)
JSON_RECORD(CastleDatabase, active, castles, skills, slotCosts, activationCost, panelBackground, buttonIcon)
