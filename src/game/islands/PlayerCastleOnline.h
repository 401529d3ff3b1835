// The three castles of a captain's ship: nine slots, and the skills in them. Pearls raise slots and skills
// and pay for placing a skill, which works at the lower of its own and its slot's level.
//
// Whoever counts asks Get, on the server as on the owner's client. Hull, speed and room for cannons are told
// by the castle itself whenever they change.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "common/content/CastleDatabase.h"
#include "common/saving/PlayerModule.h"

class PlayerCastleOnline : public PlayerModule {
 public:
  static constexpr int32_t SlotCount = CastleDatabase::CastleCount * CastleDatabase::SlotsPerCastle;
  static constexpr int32_t None = -1;

  SyncedList<int32_t> slotLevels{this};   // 0 for one that is not bought
  SyncedList<int32_t> slotSkills{this};   // by the place in the catalogue, or None
  SyncedList<int32_t> skillLevels{this};  // 0 for one that the captain does not own

  // In the stat's own unit; 0 for a ship without castles.
  static float Get(const Object& ship, CastleStat stat);
  float GetValue(CastleStat stat) const;

  int32_t GetSlotLevel(int32_t slot) const { return At(slotLevels, slot, 0); }
  int32_t GetSlotSkill(int32_t slot) const { return At(slotSkills, slot, None); }
  int32_t GetSkillLevel(int32_t skill) const { return At(skillLevels, skill, 0); }
  int32_t SlotOfSkill(int32_t skill) const;

  // ---- Server. Each answers with the key of a text
  // Placing a skill takes it out of another slot, and the slot's last one out.
  std::string_view ServerBuySlotLevel(int32_t slot);
  std::string_view ServerBuySkillLevel(int32_t skill);
  std::string_view ServerActivate(int32_t skill, int32_t slot);
  std::string_view ServerRemove(int32_t slot);

  // ---- The same as orders of the owner, who reads the answer
  void CmdBuySlotLevel(int32_t slot);
  void CmdBuySkillLevel(int32_t skill);
  void CmdActivate(int32_t skill, int32_t slot);
  void CmdRemove(int32_t slot);
  void TargetResult(std::string key);

  bool IsForOwnerOnly() const override { return true; }

 private:
  static int32_t At(const SyncedList<int32_t>& list, int32_t index, int32_t otherwise) {
    return index >= 0 && index < static_cast<int32_t>(list.Size()) ? list[index] : otherwise;
  }

  // Price and change are saved together. False, and nothing happens, when there are too few pearls.
  bool Pay(int64_t pearls, const std::function<void()>& change);
  void ApplyEffects();

  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;

  int32_t appliedHpBonus_ = 0;
};
