/*
 * Keeps one kind of equipment in two lists of id and count, what is on board and what waits in the
 * depot. New pieces arrive in the depot, and Move shifts them between the lists without changing
 * how many are owned. The commands of the captain ask MayChange first, while the Server methods
 * leave that to their callers. After a shift ServerChanged tells the module and saves; Load and
 * Save carry both lists from and to the account.
 */
#include "game/economy/EquipmentDepot.h"

#include <algorithm>
#include <ranges>
#include <set>
#include <vector>

#include "base/Numbers.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/economy/EquipmentSetup.h"
#include "game/economy/PlayerEquipmentLoadoutOnline.h"
#include "game/economy/Shelf.h"
#include "game/economy/ShipStock.h"
#include "net/Network.h"

int64_t EquipmentDepot::OwnedOf(const std::string& id) const {
  return int64_t{ShipStock::CountOf(depot_, id)} + ShipStock::CountOf(equipped_, id);
}

int64_t EquipmentDepot::TotalEquipped() const {
  int64_t total = 0;
  for (const auto& [id, count] : equipped_) total += count;
  return total;
}

int64_t EquipmentDepot::WeakestEquipped() const {
  // With nothing on board this stays INT64_MAX, so HasStronger then finds nothing stronger.
  int64_t weakest = INT64_MAX;
  for (const auto& [id, count] : equipped_) weakest = std::min(weakest, PowerOf(id));
  return weakest;
}

bool EquipmentDepot::HasNoUseFor(std::string_view id) const {
  // Only a full ship can have no use for a piece. If its weakest has power 5, another of 5 is of
  // no use, but one of 6 is. An unknown id answers false.
  return NameOf(id) && TotalEquipped() >= MostEquipped() && PowerOf(id) <= WeakestEquipped();
}

bool EquipmentDepot::HasStronger() const {
  const int64_t weakest = WeakestEquipped();
  return std::ranges::any_of(depot_, [&](const auto& stack) { return PowerOf(stack.key) > weakest; });
}

// ---- Coming and going

bool EquipmentDepot::ServerAdd(std::string_view id, int32_t amount, Caller caller) {
  const std::string* name = NameOf(id);
  if (!ServerGuard() || !name || amount < 1) return false;
  // Load clears both lists before it fills them, so the account has to be in before anything is
  // added.
  ServerLoadFirst();
  ShipStock(*this, kind_.type, depot_).Add(std::string(id), *name, amount, caller);
  ServerSave();
  return true;
}

bool EquipmentDepot::ServerRemove(std::string_view id, int32_t amount, Caller caller) {
  if (!ServerGuard()) return false;
  ServerLoadFirst();
  const std::string* name = NameOf(id);
  // An id without a name is still tried, with an empty name. When nothing was removed, nothing is
  // saved.
  if (ShipStock(*this, kind_.type, depot_).Remove(std::string(id), name ? *name : "", amount, caller) < 1)
    return false;
  ServerSave();
  return true;
}

Shelf EquipmentDepot::ShelfFor(const Goods& goods) {
  // The room counts what is on board as well, though the goods go into the depot. The function
  // holds on to this module, so the shelf must not outlive it.
  return {Shelf::RoomBelow(MostOfAKind, OwnedOf(goods.id)),
          [this, id = goods.id](int64_t amount, Caller caller) {
            ServerAdd(id, static_cast<int32_t>(amount), caller);
          }};
}

Shelf EquipmentDepot::ShelfAshore(int32_t accountId, const Goods& goods, const Kind& kind) {
  const auto countIn = [&](std::string_view category) -> int64_t {
    const auto all = PlayerSaveUtility::LoadIntDictionary(accountId, category);
    const int32_t* count = all.Find(goods.id);
    return count ? *count : 0;
  };
  const int64_t held = countIn(kind.depotCategory);
  // If the most were 100, with 30 in the depot and 20 on board, the room would be 50, and filling
  // it would write 80 into the depot.
  return {Shelf::RoomBelow(MostOfAKind, held + countIn(kind.equippedCategory)),
          [=, category = kind.depotCategory](int64_t amount, Caller caller) {
            // Read again: another kind of cannon may have come meanwhile.
            auto all = PlayerSaveUtility::LoadIntDictionary(accountId, category);
            // The count comes from when the shelf was made, only the other ids from the new
            // reading. So a shelf is good for one add: a second would start from the same held
            // again.
            all.Set(goods.id, static_cast<int32_t>(held + amount));
            PlayerSaveUtility::SaveIntDictionary(accountId, category, all);
            Shelf::RecordAshore(accountId, goods, amount, held + amount, caller);
          }};
}

void EquipmentDepot::CmdDiscard(std::string id, int32_t amount) {
  if (MayChange()) ServerRemove(id, amount, {TypeName(), "CmdDiscard"});
}

// ---- Between the depot and the ship

bool EquipmentDepot::MayChange() const {
  return !PlayerEquipmentLoadoutOnline::ServerBlockManualEquipChange(object());
}

void EquipmentDepot::ServerChanged() {
  OnEquippedChanged();
  ServerSave();
}

void EquipmentDepot::CmdEquip(std::string id, int32_t amount) {
  if (!MayChange()) return;
  // With 20 of 24 places taken, an order for 10 equips 4. On an overfull ship the difference is
  // below 0 and Move does nothing.
  Move(depot_, equipped_, id, std::min<int64_t>(amount, MostEquipped() - TotalEquipped()));
  ServerChanged();
}

void EquipmentDepot::CmdUnequip(std::string id, int32_t amount) {
  if (!MayChange()) return;
  Move(equipped_, depot_, id, amount);
  ServerChanged();
}

void EquipmentDepot::CmdUnequipAll() {
  if (!MayChange()) return;
  // A copy, because Move takes entries out of equipped_ while the loop runs.
  const OrderedMap<std::string, int32_t> before = equipped_.Get();
  for (const auto& [id, count] : before) Move(equipped_, depot_, id, count);
  ServerChanged();
}

void EquipmentDepot::CmdEquipStrongest() {
  if (MayChange()) ServerEquipStrongest();
}

void EquipmentDepot::ServerEquipStrongest() {
  // The free places are counted again for each stack. With 10 free, a strongest stack of 6 goes on
  // board whole and the next gives 4; after that Move gets 0 and leaves the rest.
  for (const std::string& id : WeakestFirst(depot_) | std::views::reverse)
    Move(depot_, equipped_, id, MostEquipped() - TotalEquipped());
  ServerChanged();
}

// Returns copies of the ids, so callers may move stacks while they go through them. Equal power
// keeps the order of the list.
std::vector<std::string> EquipmentDepot::WeakestFirst(const Counts& counts) const {
  std::vector<std::string> ids;
  for (const auto& [id, count] : counts) ids.push_back(id);
  std::ranges::stable_sort(ids, {}, [this](const std::string& id) { return PowerOf(id); });
  return ids;
}

std::vector<EquipmentCount> EquipmentDepot::Equipped() const {
  std::vector<EquipmentCount> all;
  for (const auto& [id, count] : equipped_) all.push_back({id, count});
  std::ranges::sort(all, {}, &EquipmentCount::id);
  return all;
}

bool EquipmentDepot::CanEquipExactly(const std::vector<EquipmentCount>& wanted) const {
  int64_t total = 0;
  std::set<std::string_view> seen;
  for (const auto& [id, count] : wanted) {
    total += count;
    // An id may come only once: with 4 owned, two entries of 3 would each pass the check of
    // OwnedOf, but not together.
    if (count < 1 || OwnedOf(id) < count || !seen.insert(id).second) return false;
  }
  return total <= MostEquipped();
}

// Expects a list that CanEquipExactly has accepted, as it does not look at the places itself. All
// comes off first, so that the depot holds everything owned when the wanted pieces are taken from
// it.
void EquipmentDepot::ServerEquipExactly(const std::vector<EquipmentCount>& wanted) {
  const OrderedMap<std::string, int32_t> before = equipped_.Get();
  for (const auto& [id, count] : before) Move(equipped_, depot_, id, count);
  for (const auto& [id, count] : wanted) Move(depot_, equipped_, id, count);
  ServerChanged();
}

int64_t EquipmentDepot::ServerTakeBackExcess() {
  const int64_t excess = TotalEquipped() - MostEquipped();
  if (excess < 1) return 0;
  // The weakest go first, until the excess is gone. With 12 on board and 9 allowed, a weakest
  // stack of 2 leaves whole and the next gives 1; for the others Move gets 0.
  for (const std::string& id : WeakestFirst(equipped_))
    Move(equipped_, depot_, id, TotalEquipped() - MostEquipped());
  ServerChanged();
  return excess;
}

void EquipmentDepot::Move(Counts& from, Counts& to, const std::string& id, int64_t most) {
  const int32_t there = ShipStock::CountOf(from, id);
  // Takes no more than there is, and an amount of 0 or less changes nothing. From 5 with most 3, 2
  // stay; with most 9, all 5 go and the entry is removed, so no stack of 0 is left behind.
  const auto amount = static_cast<int32_t>(std::min<int64_t>(there, most));
  if (amount < 1) return;
  to.Set(id, SaturatingAdd(ShipStock::CountOf(to, id), amount));
  if (amount < there)
    from.Set(id, there - amount);
  else
    from.Remove(id);
}

// ---- With the account

void EquipmentDepot::Load(int32_t accountId) {
  const auto read = [&](Counts& counts, std::string_view category) {
    counts.Clear();
    for (const auto& [id, count] : PlayerSaveUtility::LoadIntDictionary(accountId, category)) {
      // Ids without a name stay out of the lists, so the counts here can be less than what the
      // account has saved. Save relies on this.
      if (count > 0 && NameOf(id)) counts.Set(id, count);
    }
  };
  read(depot_, kind_.depotCategory);
  read(equipped_, kind_.equippedCategory);
}

// Starts from the lists in memory and adds from the old save only the ids that Load has left out.
// A known id that is no longer in memory is not carried over, which is how a used up stack leaves
// the save.
void EquipmentDepot::Save(int32_t accountId) {
  const auto write = [&](const Counts& counts, std::string_view category) {
    OrderedMap<std::string, int32_t> all;
    for (const auto& [id, count] : counts) all.Set(id, count);
    // What the designers have taken from the catalogue may come back.
    for (const auto& [id, count] : PlayerSaveUtility::LoadIntDictionary(accountId, category)) {
      if (!NameOf(id)) all.Set(id, count);
    }
    PlayerSaveUtility::SaveIntDictionary(accountId, category, all);
  };
  write(depot_, kind_.depotCategory);
  write(equipped_, kind_.equippedCategory);
}
