// A captain's trophies. Each is won by deeds that are counted for years; then it stands in a slot of its
// shelf, where it makes the ship better. Slots and trophies are raised for money.
//
// Everything countable that a captain does is reported here, by one of TrophyProgressKeys, and goes to all
// who count it: missions, the workshop, quests and the trophies.
//
// PlayerTrophyOnline.cpp keeps the trophies, .Counting.cpp wins them, .Shelves.cpp has the captain's orders.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/saving/PlayerModule.h"
#include "engine/Routine.h"

enum class TrophyStat : int32_t;
struct TrophyDefinition;
struct TrophySlotCost;

class PlayerTrophyOnline : public PlayerModule {
 public:
  // By slot, "shelf_1_0".
  SyncedMap<std::string, int32_t> slotLevels{this};
  SyncedMap<std::string, std::string> slotAssignments{this};
  // By trophy. One without a level is still to be won; its progress has a count for each requirement: "3,0".
  SyncedMap<std::string, int32_t> trophyLevels{this};
  SyncedMap<std::string, std::string> trophyProgress{this};

  // ---- Questions, on either side
  static std::string SlotKey(std::string_view shelfId, int32_t slotIndex);
  int32_t GetSlotLevel(std::string_view shelfId, int32_t slotIndex) const;  // 0 for one still to be bought
  std::string GetTrophyInSlot(std::string_view shelfId, int32_t slotIndex) const;  // empty for none
  int32_t GetTrophyLevel(const std::string& trophyId) const;
  bool IsTrophyUnlocked(const std::string& trophyId) const { return GetTrophyLevel(trophyId) > 0; }
  // 0 for a trophy in no slot.
  int32_t GetSlotLevelHoldingTrophy(const std::string& trophyId) const;
  // Up to which level it can be raised where it stands now.
  int32_t MostLevelOf(const TrophyDefinition& trophy) const;
  bool CanPay(const TrophySlotCost& cost) const;
  int32_t UnlockedTrophyCount() const;
  std::vector<int32_t> GetRequirementProgress(const TrophyDefinition& trophy) const;
  float GetProgress(const TrophyDefinition& trophy) const;  // 0 to 1, of all requirements together
  // Of all trophies in slots that are for that stat.
  float SumSlottedBonus(TrophyStat stat) const;

  // ---- Server: what a captain does. Nothing for an empty key and for less than 1
  static void ServerAdd(const Object& captain, std::string_view key, int64_t amount);
  // What the captain is, not does: a level or rank. Only trophies ask for it.
  static void ServerAtLeast(const Object& captain, std::string_view key, int32_t value);
  // By staff. Returns how many were still to be won.
  int32_t ServerAdminCompleteAllTrophies();

  // ---- Orders of the owner
  // Buys the slot, or raises it. `expectedCurrentLevel` is what the captain saw: nobody pays for another one.
  void CmdUpgradeSlot(std::string shelfId, int32_t slotIndex, int32_t expectedCurrentLevel);
  void CmdAssignTrophyToSlot(std::string shelfId, int32_t slotIndex, std::string trophyId);
  void CmdRemoveTrophyFromSlot(std::string shelfId, int32_t slotIndex);
  void CmdUpgradeTrophy(std::string trophyId, int32_t targetLevel);

  // ---- For saved setups of the ship: what stands where, "shelf_1|0|t_deep_net"
  std::vector<std::string> ServerCaptureAssignments() const;
  bool ServerCanApplyAssignments(const std::vector<std::string>& entries) const;
  void ServerApplyAssignments(const std::vector<std::string>& entries);

  // ---- What the own client shows
  void TargetOnTrophyUnlocked(std::string trophyId);

  bool IsForOwnerOnly() const override { return true; }
  void OnServerStart() override { ReportOnceLoaded(); }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  // As the requirements are today: the designers may have changed them.
  void MoveProgress(int32_t accountId);
  Routine ReportOnceLoaded();
  void Count(std::string_view key, int32_t value, bool isAtLeast);
  void RefreshBonuses();

  bool Pay(const TrophySlotCost& cost);
  // The text may have a place for a level or a shelf.
  void Refuse(const std::string& why, const std::string& detail = {});
  bool FitsSlot(std::string_view shelfId, int32_t slotIndex, const TrophyDefinition& trophy) const;

  int32_t appliedHp_ = 0;  // of the ship's hull
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerTrophyOnline::CmdUpgradeSlot> = {.perSecond = 5};
template <>
inline constexpr CommandRule kCommandRule<&PlayerTrophyOnline::CmdAssignTrophyToSlot> = {.perSecond = 5};
template <>
inline constexpr CommandRule kCommandRule<&PlayerTrophyOnline::CmdRemoveTrophyFromSlot> = {.perSecond = 5};
template <>
inline constexpr CommandRule kCommandRule<&PlayerTrophyOnline::CmdUpgradeTrophy> = {.perSecond = 5};
