// What captains do with their trophies: slots are bought and raised, trophies put into them and raised.
#include <algorithm>
#include <set>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/MarketItemDefinition.h"
#include "common/content/TrophyDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/TrophyText.h"
#include "net/Network.h"

// ---- Slots

void PlayerTrophyOnline::CmdUpgradeSlot(std::string shelfId, int32_t slotIndex,
                                        int32_t expectedCurrentLevel) {
  const TrophyShelfDefinition* shelf = TrophyDatabase::GetShelf(shelfId);
  if (!shelf || slotIndex < 0 || slotIndex >= shelf->SlotCount() ||
      GetSlotLevel(shelfId, slotIndex) != expectedCurrentLevel)
    return;
  const TrophySlotCost* cost = shelf->GetNextLevelCost(slotIndex, expectedCurrentLevel);
  // No cost means that the slot has no further level.
  if (!cost) return;
  const std::string slot = SlotKey(shelfId, slotIndex);
  const int32_t next = expectedCurrentLevel + 1;
  const auto context =
      ActivityLog::Context("trophy", Format("slot {0} {1}->{2}", slot, expectedCurrentLevel, next));
  // Payment and new level share one save, so that neither is stored without the other.
  PlayerSaveUtility::SaveTogether([&] {
    if (!Pay(*cost)) return Refuse(L("TROPHY_NOT_ENOUGH_CURRENCY", "Yeterli bakiyen yok."));
    slotLevels.Set(slot, next);
    ServerSave();
  });
}

bool PlayerTrophyOnline::CanPay(const TrophySlotCost& cost) const {
  const auto* wallet = Sibling<PlayerWalletOnline>();
  return wallet && wallet->gold >= cost.goldCost && wallet->pearl >= cost.pearlCost &&
         wallet->coin >= cost.coinCost;
}

// All of it or nothing: the first balance that is too low is found before anything is taken.
bool PlayerTrophyOnline::Pay(const TrophySlotCost& cost) {
  auto* wallet = Sibling<PlayerWalletOnline>();
  return CanPay(cost) && (cost.goldCost < 1 || wallet->ServerSpendGold(cost.goldCost)) &&
         (cost.pearlCost < 1 || wallet->ServerSpendPearl(cost.pearlCost)) &&
         (cost.coinCost < 1 || wallet->ServerSpendCoin(cost.coinCost));
}

// ---- What stands in them

bool PlayerTrophyOnline::FitsSlot(std::string_view shelfId, int32_t slotIndex,
                                  const TrophyDefinition& trophy) const {
  const TrophyShelfDefinition* shelf = TrophyDatabase::GetShelf(shelfId);
  const int32_t level = GetTrophyLevel(trophy.trophyId);
  return shelf && slotIndex >= 0 && slotIndex < shelf->SlotCount() && trophy.shelfId == shelfId &&
         level > 0 && level <= GetSlotLevel(shelfId, slotIndex);
}

void PlayerTrophyOnline::CmdAssignTrophyToSlot(std::string shelfId, int32_t slotIndex, std::string trophyId) {
  const TrophyDefinition* trophy = TrophyDatabase::GetTrophy(trophyId);
  const int32_t level = GetTrophyLevel(trophyId), slotLevel = GetSlotLevel(shelfId, slotIndex);
  if (!trophy || level < 1 || PlayerEquipmentLoadoutOnline::ServerBlockManualEquipChange(object())) return;
  // The checks that follow repeat parts of FitsSlot one by one so that the captain is told the
  // reason. FitsSlot then has the last word and silently drops what no message covers, such as a
  // slot index outside the shelf.
  if (trophy->shelfId != shelfId) {
    const TrophyShelfDefinition* own = TrophyDatabase::GetShelf(trophy->shelfId);
    return Refuse(L("TROPHY_WRONG_SHELF", "Bu kupa başka bir rafa ait: {0}"),
                  own ? TrophyText::ShelfName(*own) : trophy->shelfId);
  }
  if (slotLevel < 1) return Refuse(L("CASTLE_SLOT_LOCKED", "Bu yuva henüz açılmadı — önce Slot Satın Al."));
  if (slotLevel < level)
    return Refuse(L("TROPHY_SLOT_LEVEL_TOO_LOW", "Bu kupa Seviye {0}. Önce slotu en az Seviye {0} yap."),
                  std::to_string(level));
  if (!FitsSlot(shelfId, slotIndex, *trophy)) return;
  // A copy, because the loop removes entries from the map it would otherwise be walking.
  const OrderedMap<std::string, std::string> before = slotAssignments.Get();
  for (const auto& [slot, held] : before) {
    // A trophy stands in one slot at most, so moving it from slot 0 to slot 1 empties slot 0. This
    // comes after all checks: a refused move leaves the trophy where it was. Whatever stood in the
    // target slot is replaced by the Set below.
    if (held == trophyId) slotAssignments.Remove(slot);
  }
  slotAssignments.Set(SlotKey(shelfId, slotIndex), trophyId);
  ServerSave();
  RefreshBonuses();
}

void PlayerTrophyOnline::CmdRemoveTrophyFromSlot(std::string shelfId, int32_t slotIndex) {
  // The block is asked first, so while changes are blocked the removal isn't even tried. An empty
  // slot ends here too, without a save.
  if (PlayerEquipmentLoadoutOnline::ServerBlockManualEquipChange(object()) ||
      !slotAssignments.Remove(SlotKey(shelfId, slotIndex)))
    return;
  ServerSave();
  RefreshBonuses();
}

// May rise several levels at once, with one price for the whole way. The slot sets the limit while
// the trophy stands in one: in a slot of level 3, a trophy of level 2 can't go to 4, even if its
// own maximum is 5.
void PlayerTrophyOnline::CmdUpgradeTrophy(std::string trophyId, int32_t targetLevel) {
  const TrophyDefinition* trophy = TrophyDatabase::GetTrophy(trophyId);
  const int32_t level = GetTrophyLevel(trophyId);
  if (!trophy || level < 1 || targetLevel <= level || targetLevel > trophy->MaxLevel()) return;
  if (const int32_t most = MostLevelOf(*trophy); most < targetLevel)
    return Refuse(L("TROPHY_UPGRADE_SLOT_FIRST", "Bu kupanın durduğu slot Seviye {0}. Önce slotu yükselt."),
                  std::to_string(most));

  const int64_t price = trophy->PearlsFor(level, targetLevel);
  // Handed to the wallet as the step to carry out with the payment, so the level isn't raised here
  // when the payment fails. Without a price it is called directly.
  const auto raise = [&] {
    trophyLevels.Set(trophyId, targetLevel);
    ServerSave();
    return true;
  };
  const auto context = ActivityLog::Context("trophy", Format("{0} {1}->{2}", trophyId, level, targetLevel));
  if (price < 1) {
    raise();
  } else {
    auto* wallet = Sibling<PlayerWalletOnline>();
    if (!wallet ||
        wallet->ServerPay(MarketCurrencyType::Pearl, price, raise) != PlayerWalletOnline::Payment::Done)
      return Refuse(L("TROPHY_NOT_ENOUGH_CURRENCY", "Yeterli bakiyen yok."));
  }
  RefreshBonuses();
}

// ---- Saved setups

std::vector<std::string> PlayerTrophyOnline::ServerCaptureAssignments() const {
  std::vector<std::string> entries;
  for (const TrophyShelfDefinition& shelf : ContentOf<Catalogue<TrophyShelfDefinition>>()) {
    for (int32_t slot = 0; slot < shelf.SlotCount(); ++slot) {
      const std::string trophyId = GetTrophyInSlot(shelf.shelfId, slot);
      if (!trophyId.empty()) entries.push_back(Format("{0}|{1}|{2}", shelf.shelfId, slot, trophyId));
    }
  }
  return entries;
}

// One bad entry refuses the whole setup: a wrong number of parts, an unknown trophy, a slot it
// doesn't fit, or a trophy or slot named twice. An empty list passes and, when applied, clears all
// slots.
bool PlayerTrophyOnline::ServerCanApplyAssignments(const std::vector<std::string>& entries) const {
  std::set<std::string, std::less<>> slots, trophies;
  for (const std::string& entry : entries) {
    const std::vector<std::string_view> parts = Split(entry, '|');
    const auto slot = parts.size() == 3 ? ParseInt(parts[1]) : std::nullopt;
    const TrophyDefinition* trophy = slot ? TrophyDatabase::GetTrophy(parts[2]) : nullptr;
    if (!trophy || !FitsSlot(parts[0], *slot, *trophy) || !trophies.emplace(parts[2]).second ||
        !slots.insert(SlotKey(parts[0], *slot)).second)
      return false;
  }
  return true;
}

void PlayerTrophyOnline::ServerApplyAssignments(const std::vector<std::string>& entries) {
  // Checked in full before the old assignments are cleared, so a refused setup changes nothing.
  // The loop below relies on it when it reads three parts and a number without asking again.
  if (!ServerGuard() || !ServerCanApplyAssignments(entries)) return;
  slotAssignments.Clear();
  for (const std::string& entry : entries) {
    const std::vector<std::string_view> parts = Split(entry, '|');
    slotAssignments.Set(SlotKey(parts[0], *ParseInt(parts[1])), std::string(parts[2]));
  }
  ServerSave();
  RefreshBonuses();
}

// The detail fills {0} in the text, as with the level or the shelf name above.
void PlayerTrophyOnline::Refuse(const std::string& why, const std::string& detail) {
  ServerNotice::ToOwner(identity(), FormatOrRaw(why, detail));
}
