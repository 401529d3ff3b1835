#include "game/economy/PlayerItemInventoryOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/SavedStock.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "game/economy/Shelf.h"
#include "game/economy/ShipStock.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "net/Network.h"

int32_t PlayerItemInventoryOnline::GetItemAmount(std::string_view itemId) const {
  return ShipStock::CountOf(itemAmounts, PlayerSaveUtility::CleanKey(itemId));
}

double PlayerItemInventoryOnline::GetNextUseTime(std::string_view itemId) const {
  const double* time = nextUseTimes.Find(PlayerSaveUtility::CleanKey(itemId));
  return time ? *time : 0;
}

int32_t PlayerItemInventoryOnline::CapOf(std::string_view itemId) {
  return itemId == "powder" || itemId == "shield" ? INT32_MAX : 100'000;
}

int32_t PlayerItemInventoryOnline::RoomFor(std::string_view itemId) const {
  return ItemDatabase::GetItem(itemId) ? std::max(0, CapOf(itemId) - GetItemAmount(itemId)) : 0;
}

bool PlayerItemInventoryOnline::ServerAddItem(std::string_view itemId, int32_t amount, Caller caller) {
  if (!ServerGuard()) return false;
  const std::string id = PlayerSaveUtility::CleanKey(itemId);
  const UsableItemDefinition* item = ItemDatabase::GetItem(id);
  if (!item || amount < 1) {
    LogWarning("[PlayerItemInventoryOnline] ServerAddItem: '{}' x{} verilmedi: {}", id, amount,
               item ? "miktar 1'den küçük." : "ItemDatabase'de yok. Ödülün türü yanlış seçilmiş olabilir.");
    return false;
  }
  ServerLoadFirst();
  ShipStock(*this, "item", itemAmounts).Add(id, item->displayName, std::min(amount, RoomFor(id)), caller);
  CombinePieces(id);
  ServerSave();
  return true;
}

Shelf PlayerItemInventoryOnline::ShelfFor(const Goods& goods) {
  return {RoomFor(goods.id), [this, id = goods.id](int64_t amount, Caller caller) {
            ServerAddItem(id, static_cast<int32_t>(amount), caller);
          }};
}

Shelf PlayerItemInventoryOnline::ShelfAshore(int32_t accountId, const Goods& goods) {
  return Shelf::OfSavedStock(accountId, goods, "Item_", CapOf(goods.id));
}

bool PlayerItemInventoryOnline::ServerConsumeItem(std::string_view itemId, int32_t amount, Caller caller) {
  if (!ServerGuard()) return false;
  ServerLoadFirst();
  const std::string id = PlayerSaveUtility::CleanKey(itemId);
  const UsableItemDefinition* item = ItemDatabase::GetItem(id);
  const std::string_view name = item ? std::string_view(item->displayName) : std::string_view();
  if (ShipStock(*this, "item", itemAmounts).Remove(id, name, amount, caller) < 1) return false;
  ServerSave();
  return true;
}

// Enough pieces of a bonus map become one by themselves. Pieces whose maps would not fit stay pieces.
bool PlayerItemInventoryOnline::CombinePieces(const std::string& pieceId) {
  const BonusMapDatabase& maps = ContentOf<BonusMapDatabase>();
  const int32_t index = maps.IndexOfPieceItem(pieceId);
  if (index < 0) return false;
  const BonusMapDatabase::MapDef& map = *maps.Get(index);
  const int32_t needed = std::max(1, map.piecesRequired);
  const int32_t made = std::min(GetItemAmount(pieceId) / needed, RoomFor(map.mapItemId));
  if (made < 1) return false;
  const Caller caller = {TypeName(), "BonusMapCombine"};
  ShipStock stock(*this, "item", itemAmounts);
  stock.Remove(pieceId, ItemDatabase::GetItem(pieceId)->displayName, made * needed, caller);
  stock.Add(map.mapItemId, ItemDatabase::GetItem(map.mapItemId)->displayName, made, caller);
  ServerNotice::ToOwner(
      identity(), FormatOrRaw(LocalizationManager::L("BONUSMAP_COMBINED",
                                                     "Parçalar birleşti: {0} x{1}! (Eşya panelinden kullan)"),
                              PlayerBonusMapOnline::MapName(index), made));
  return true;
}

// ---- With the account

void PlayerItemInventoryOnline::Load(int32_t accountId) {
  SavedStock::Load(accountId, "Item_", ContentOf<Catalogue<UsableItemDefinition>>(), itemAmounts);
  // Those that came ashore have waited for him.
  for (const BonusMapDatabase::MapDef& map : ContentOf<BonusMapDatabase>().maps) {
    if (!CombinePieces(map.pieceItemId)) continue;
    Save(accountId);
    PlayerSaveUtility::Flush(accountId);
  }
  const double scoutSeconds =
      static_cast<double>(PlayerSaveUtility::LoadLong(accountId, "ScoutKnowledgeEnd")) -
      static_cast<double>(Clock::UnixNow());
  if (scoutSeconds > 0) scoutEndTime = Clock::Current().NetworkTime() + scoutSeconds;
}

void PlayerItemInventoryOnline::Save(int32_t accountId) {
  SavedStock::Save(accountId, "Item_", ContentOf<Catalogue<UsableItemDefinition>>(), itemAmounts);
}
