#include "game/islands/PlayerCastleOnline.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/Catalogue.h"
#include "common/content/MarketItemDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/SavedText.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/UIAudioManager.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"

namespace {

constexpr std::string_view kSlotLevels = "Castle_SlotLevels", kSlotSkills = "Castle_SlotSkills",
                           kSkillLevels = "Castle_SkillLevels";

const CastleDatabase& Castles() {
  return ContentOf<CastleDatabase>();
}

}  // namespace

// ---- What they add

float PlayerCastleOnline::Get(const Object& ship, CastleStat stat) {
  const auto* castles = ship.Get<PlayerCastleOnline>();
  return castles ? castles->GetValue(stat) : 0;
}

float PlayerCastleOnline::GetValue(CastleStat stat) const {
  float sum = 0;
  for (int32_t slot = 0; slot < SlotCount; ++slot) {
    const int32_t index = GetSlotSkill(slot);
    const CastleDatabase::Skill* skill = Castles().GetSkill(index);
    if (skill && skill->stat == stat)
      sum += CastleDatabase::ValueAt(skill, std::min(GetSkillLevel(index), GetSlotLevel(slot)));
  }
  return sum;
}

int32_t PlayerCastleOnline::SlotOfSkill(int32_t skill) const {
  const auto slot = std::ranges::find(slotSkills, skill);
  return slot == slotSkills.end() ? None : static_cast<int32_t>(slot - slotSkills.begin());
}

void PlayerCastleOnline::ApplyEffects() {
  if (auto* hull = Sibling<PlayerStatsOnline>()) {
    const int32_t bonus = RoundHalfEven(GetValue(CastleStat::MaxHpFlat));
    hull->ServerRefitHull(bonus - std::exchange(appliedHpBonus_, bonus));
  }
  if (auto* movement = Sibling<ShipMovement>()) {
    movement->castleSpeedBonus = GetValue(CastleStat::SpeedFlat);
    movement->castleDamagedSpeedBonus = GetValue(CastleStat::DamagedSpeedFlat);
  }
  if (auto* cannons = Sibling<PlayerCannonInventoryOnline>()) cannons->ServerEnforceCannonLimit();
}

// ---- Orders

void PlayerCastleOnline::CmdBuySlotLevel(int32_t slot) {
  ToOwner<&PlayerCastleOnline::TargetResult>(std::string(ServerBuySlotLevel(slot)));
}
void PlayerCastleOnline::CmdBuySkillLevel(int32_t skill) {
  ToOwner<&PlayerCastleOnline::TargetResult>(std::string(ServerBuySkillLevel(skill)));
}
void PlayerCastleOnline::CmdActivate(int32_t skill, int32_t slot) {
  ToOwner<&PlayerCastleOnline::TargetResult>(std::string(ServerActivate(skill, slot)));
}
void PlayerCastleOnline::CmdRemove(int32_t slot) {
  ToOwner<&PlayerCastleOnline::TargetResult>(std::string(ServerRemove(slot)));
}

std::string_view PlayerCastleOnline::ServerBuySlotLevel(int32_t slot) {
  if (!Castles().active) return "CASTLE_DISABLED";
  if (slot < 0 || slot >= SlotCount) return "CASTLE_BAD";
  const int32_t level = GetSlotLevel(slot) + 1;
  if (level > CastleDatabase::MaxLevel) return "CASTLE_MAX";
  const int64_t price = CastleDatabase::CostAt(Castles().slotCosts, level);
  if (!Pay(price, [&] { slotLevels.Set(slot, level); })) return "CASTLE_NO_PEARL";
  ActivityLog::Event(this, "castle.slot",
                     Format("Kale yuvası {0} → seviye {1} ({2} inci)", slot + 1, level, price));
  return "CASTLE_OK_SLOT";
}

std::string_view PlayerCastleOnline::ServerBuySkillLevel(int32_t index) {
  const CastleDatabase::Skill* skill = Castles().GetSkill(index);
  if (!skill) return "CASTLE_NOT_READY";
  if (!Castles().active) return "CASTLE_DISABLED";
  const int32_t level = GetSkillLevel(index) + 1, slot = SlotOfSkill(index);
  if (level > CastleDatabase::MaxLevel) return "CASTLE_MAX";
  if (slot != None && level > GetSlotLevel(slot)) return "CASTLE_SLOT_TOO_LOW";
  const int64_t price = CastleDatabase::CostAt(skill->costs, level);
  if (!Pay(price, [&] { skillLevels.Set(index, level); })) return "CASTLE_NO_PEARL";
  ActivityLog::Event(this, "castle.skill",
                     Format("Kale yeteneği {0} → seviye {1} ({2} inci)", skill->displayName, level, price));
  return "CASTLE_OK_SKILL";
}

std::string_view PlayerCastleOnline::ServerActivate(int32_t index, int32_t slot) {
  const CastleDatabase::Skill* skill = Castles().GetSkill(index);
  if (!skill) return "CASTLE_NOT_READY";
  if (!Castles().active) return "CASTLE_DISABLED";
  if (slot < 0 || slot >= SlotCount) return "CASTLE_BAD";
  if (skill->castle != CastleDatabase::CastleOfSlot(slot)) return "CASTLE_WRONG_CASTLE";
  if (GetSkillLevel(index) < 1) return "CASTLE_SKILL_NOT_OWNED";
  if (GetSlotLevel(slot) < 1) return "CASTLE_SLOT_LOCKED";
  if (GetSlotLevel(slot) < GetSkillLevel(index)) return "CASTLE_SLOT_TOO_LOW";
  if (GetSlotSkill(slot) == index) return "CASTLE_ALREADY";
  const bool isPaid = Pay(Castles().activationCost, [&] {
    if (const int32_t before = SlotOfSkill(index); before != None) slotSkills.Set(before, None);
    slotSkills.Set(slot, index);
  });
  if (!isPaid) return "CASTLE_NO_PEARL";
  ActivityLog::Event(this, "castle.activate", Format("Kale: {0} → yuva {1}", skill->displayName, slot + 1));
  return "CASTLE_OK_ACTIVATE";
}

// Also while castles are closed.
std::string_view PlayerCastleOnline::ServerRemove(int32_t slot) {
  if (GetSlotSkill(slot) == None) return "CASTLE_BAD";
  slotSkills.Set(slot, None);
  ServerSave();
  ApplyEffects();
  return "CASTLE_OK_REMOVE";
}

bool PlayerCastleOnline::Pay(int64_t pearls, const std::function<void()>& change) {
  const auto deliver = [&] {
    change();
    ServerSave();
    ApplyEffects();
    return true;
  };
  if (pearls < 1) return deliver();
  const auto context = ActivityLog::Context("castle");
  auto* wallet = Sibling<PlayerWalletOnline>();
  return wallet &&
         wallet->ServerPay(MarketCurrencyType::Pearl, pearls, deliver) == PlayerWalletOnline::Payment::Done;
}

void PlayerCastleOnline::TargetResult(std::string key) {
  if (key.starts_with("CASTLE_OK") && key != "CASTLE_OK_REMOVE") UIAudioManager::Play("SFX/purchase");
  if (key != "CASTLE_BAD") RewardMessageUI::Notify(LocalizationManager::L(key, {}));
}

// ---- With the account

void PlayerCastleOnline::Load(int32_t accountId) {
  const auto read = [&](SyncedList<int32_t>& levels, std::string_view category, size_t size) {
    for (const int32_t level : SavedText::Counts(PlayerSaveUtility::LoadString(accountId, category), size))
      levels.Add(std::clamp(level, 0, CastleDatabase::MaxLevel));
  };
  read(slotLevels, kSlotLevels, SlotCount);
  read(skillLevels, kSkillLevels, Castles().skills.size());
  for (const int32_t index :
       SavedText::Counts(PlayerSaveUtility::LoadString(accountId, kSlotSkills), SlotCount, None)) {
    const CastleDatabase::Skill* skill = Castles().GetSkill(index);
    const int32_t castle = CastleDatabase::CastleOfSlot(static_cast<int32_t>(slotSkills.Size()));
    slotSkills.Add(skill && skill->castle == castle ? index : None);
  }
  ApplyEffects();
}

void PlayerCastleOnline::Save(int32_t accountId) {
  const auto write = [&](const SyncedList<int32_t>& list, std::string_view category) {
    PlayerSaveUtility::SaveString(accountId, category, SavedText::OfCounts(list.Get()));
  };
  write(slotLevels, kSlotLevels);
  write(slotSkills, kSlotSkills);
  write(skillLevels, kSkillLevels);
}
