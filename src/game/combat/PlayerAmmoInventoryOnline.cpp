#include "game/combat/PlayerAmmoInventoryOnline.h"

#include <algorithm>

#include "base/Numbers.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/PlayerShipTemplate.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/SavedStock.h"
#include "game/economy/EquipmentDepot.h"
#include "game/economy/Shelf.h"
#include "net/Network.h"

void PlayerAmmoInventoryOnline::OnServerStart() {
  for (const auto& [ammoId, amount] : ContentOf<PlayerShipTemplate>().startingAmmo) {
    ammoAmounts.Set(ammoId, amount);
    if (selectedAmmoId->empty()) selectedAmmoId = ammoId;
  }
}

int32_t PlayerAmmoInventoryOnline::GetAmmoAmount(std::string_view ammoId) const {
  const int32_t* amount = ammoAmounts.Find(PlayerSaveUtility::CleanKey(ammoId));
  return amount ? *amount : 0;
}

// ---- The kind that is fired

const AmmoDefinition* PlayerAmmoInventoryOnline::GetSelectedAmmo() const {
  return ammoAmounts.Find(selectedAmmoId) ? AmmoDatabase::GetAmmo(selectedAmmoId.Get()) : nullptr;
}

bool PlayerAmmoInventoryOnline::CanSelectAmmo(const std::string& ammoId) const {
  return ammoAmounts.Find(ammoId) && AmmoDatabase::GetAmmo(ammoId);
}

bool PlayerAmmoInventoryOnline::ServerSelectAmmo(const std::string& ammoId) {
  if (!ServerGuard() || !CanSelectAmmo(ammoId)) return false;
  selectedAmmoId = ammoId;
  return true;
}

// ---- The stock

void PlayerAmmoInventoryOnline::Store(const std::string& ammoId, int32_t amount) {
  if (amount > 0)
    ammoAmounts.Set(ammoId, amount);
  else
    ammoAmounts.Remove(ammoId);
}

bool PlayerAmmoInventoryOnline::ServerAddAmmo(std::string_view ammoId, int32_t amount, Caller caller) {
  const std::string id = PlayerSaveUtility::CleanKey(ammoId);
  if (!ServerGuard() || amount < 1 || id.empty()) return false;
  ServerLoadFirst();
  const AmmoDefinition* ammo = AmmoDatabase::GetAmmo(id);
  if (!ammo) {
    LogWarning(
        "[PlayerAmmoInventoryOnline] ServerAddAmmo reddedildi — '{}' AmmoDatabase'de kayıtlı değil. "
        "{} adet mermi verilmedi.",
        id, amount);
    return false;
  }
  const int32_t before = GetAmmoAmount(id);
  const int32_t after =
      std::max(before, std::min(std::max(1, maxAmmoPerType), SaturatingAdd(before, amount)));
  Store(id, after);
  ServerSave();
  ActivityLog::Item(this, 0, "ammo", id, ammo->displayName, after - before, after, caller);
  return true;
}

Shelf PlayerAmmoInventoryOnline::ShelfFor(const Goods& goods) {
  return {Shelf::RoomBelow(maxAmmoPerType, GetAmmoAmount(goods.id)),
          [this, id = goods.id](int64_t amount, Caller caller) {
            ServerAddAmmo(id, static_cast<int32_t>(amount), caller);
          }};
}

Shelf PlayerAmmoInventoryOnline::ShelfAshore(int32_t accountId, const Goods& goods) {
  return Shelf::OfSavedStock(accountId, goods, "Ammo_", EquipmentDepot::MostOfAKind);
}

int32_t PlayerAmmoInventoryOnline::ServerRemoveAmmo(std::string_view ammoId, int64_t amount, Caller caller) {
  if (!ServerGuard()) return 0;
  ServerLoadFirst();
  const std::string id = PlayerSaveUtility::CleanKey(ammoId);
  const int32_t before = GetAmmoAmount(id);
  if (amount < 1 || before < 1) return 0;
  const auto removed = static_cast<int32_t>(std::min<int64_t>(before, amount));
  Store(id, before - removed);
  ServerSave();
  const AmmoDefinition* ammo = AmmoDatabase::GetAmmo(id);
  ActivityLog::Item(this, 0, "ammo", id, ammo ? std::string_view(ammo->displayName) : std::string_view(),
                    -removed, before - removed, caller);
  return removed;
}

bool PlayerAmmoInventoryOnline::ServerConsumeAmmo(const std::string& ammoId, int32_t amount) {
  const int32_t* aboard = ammoAmounts.Find(ammoId);
  if (!ServerGuard() || amount < 1 || !aboard || *aboard < amount) return false;
  Store(ammoId, *aboard - amount);
  return true;
}

// ---- With the account

void PlayerAmmoInventoryOnline::Load(int32_t accountId) {
  SavedStock::Load(accountId, "Ammo_", ContentOf<Catalogue<AmmoDefinition>>(), ammoAmounts);
  SavedStock::LoadChoice(accountId, "SelectedAmmo", selectedAmmoId);
}

void PlayerAmmoInventoryOnline::Save(int32_t accountId) {
  SavedStock::Save(accountId, "Ammo_", ContentOf<Catalogue<AmmoDefinition>>(), ammoAmounts);
  SavedStock::SaveChoice(accountId, "SelectedAmmo", selectedAmmoId);
}
