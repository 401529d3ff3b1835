#include "game/economy/EquipmentDepot.h"

#include <algorithm>
#include <vector>

#include "base/Numbers.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"

bool EquipmentDepot::ServerAdd(std::string_view id, int32_t amount, Caller caller) {
  const std::string* name = NameOf(id);
  if (!name || amount < 1) return false;
  ServerLoadFirst();
  const std::string key(id);
  const int32_t* before = depot_.Find(key);
  const int32_t after = SaturatingAdd(before ? *before : 0, amount);
  depot_.Set(key, after);
  ServerSave();
  ActivityLog::Item(this, 0, kind_.type, id, *name, amount, after, caller);
  return true;
}

void EquipmentDepot::ServerEquipStrongest() {
  int64_t free = MostEquipped() - TotalEquipped();
  if (free < 1 || depot_.Size() == 0) return;
  std::vector<std::string> ids;
  for (const auto& [id, count] : depot_) ids.push_back(id);
  std::ranges::stable_sort(ids, std::greater(), [this](const std::string& id) { return PowerOf(id); });
  for (const std::string& id : ids) {
    const auto amount = static_cast<int32_t>(std::min<int64_t>(free, *depot_.Find(id)));
    if (amount < 1) break;
    Move(depot_, equipped_, id, amount);
    free -= amount;
  }
  OnEquippedChanged();
  ServerSave();
}

void EquipmentDepot::ServerTakeBackExcess() {
  int64_t excess = TotalEquipped() - MostEquipped();
  if (excess < 1) return;
  while (excess > 0) {
    const auto [id, count] = *equipped_.begin();
    const auto amount = static_cast<int32_t>(std::min<int64_t>(excess, count));
    Move(equipped_, depot_, id, amount);
    excess -= amount;
  }
  OnEquippedChanged();
  ServerSave();
}

int64_t EquipmentDepot::TotalEquipped() const {
  int64_t total = 0;
  for (const auto& [id, count] : equipped_) total += count;
  return total;
}

void EquipmentDepot::Move(Counts& from, Counts& to, const std::string& id, int32_t amount) {
  const int32_t left = *from.Find(id) - amount;
  const int32_t* there = to.Find(id);
  to.Set(id, SaturatingAdd(there ? *there : 0, amount));
  if (left > 0)
    from.Set(id, left);
  else
    from.Remove(id);
}

void EquipmentDepot::Load(int32_t accountId) {
  const auto read = [&](Counts& counts, std::string_view category) {
    counts.Clear();
    for (const auto& [id, count] : PlayerSaveUtility::LoadIntDictionary(accountId, category)) {
      if (count > 0 && NameOf(id)) counts.Set(id, count);
    }
  };
  read(depot_, kind_.depotCategory);
  read(equipped_, kind_.equippedCategory);
}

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
