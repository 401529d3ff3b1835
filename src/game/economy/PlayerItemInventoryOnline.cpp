#include "game/economy/PlayerItemInventoryOnline.h"

#include "common/content/Catalogue.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/SavedStock.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Scene.h"
#include "game/economy/ShipStock.h"
#include "game/hud/TalismanChannelCountdownUI.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "net/Network.h"

int32_t PlayerItemInventoryOnline::GetItemAmount(const std::string& itemId) const {
  return ShipStock::CountOf(itemAmounts, itemId);
}

bool PlayerItemInventoryOnline::ServerAddItem(const std::string& itemId, int32_t amount, Caller caller) {
  const UsableItemDefinition* item = ContentOf<Catalogue<UsableItemDefinition>>().Find(itemId);
  if (!ServerGuard() || !item || amount < 1) return false;
  ServerLoadFirst();
  ShipStock(*this, "item", itemAmounts).Add(itemId, item->displayName, amount, caller);
  ServerSave();
  return true;
}

bool PlayerItemInventoryOnline::ServerConsumeItem(const std::string& itemId, int32_t amount, Caller caller) {
  const UsableItemDefinition* item = ContentOf<Catalogue<UsableItemDefinition>>().Find(itemId);
  if (!ServerGuard() || !item) return false;
  ServerLoadFirst();
  if (ShipStock(*this, "item", itemAmounts).Remove(itemId, item->displayName, amount, caller) < 1)
    return false;
  ServerSave();
  return true;
}

void PlayerItemInventoryOnline::Load(int32_t accountId) {
  SavedStock::Load(accountId, "Item_", ContentOf<Catalogue<UsableItemDefinition>>(), itemAmounts);
}

void PlayerItemInventoryOnline::Save(int32_t accountId) {
  SavedStock::Save(accountId, "Item_", ContentOf<Catalogue<UsableItemDefinition>>(), itemAmounts);
}

void PlayerItemInventoryOnline::TargetTalismanChannelShow(int32_t seconds, TalismanMode mode,
                                                          int32_t bonusMapIndex) {
  auto* countdown = scene().First<TalismanChannelCountdownUI>(Object::Which::All);
  if (!countdown) return;
  std::string format;
  if (mode == TalismanMode::LeaveBonusMap) {
    format = LocalizationManager::L("BONUSMAP_CHANNEL_LEAVE", "HARİTADAN ÇIKILIYOR: {0} SANİYE");
  } else if (mode == TalismanMode::EnterBonusMap) {
    format = PlayerBonusMapOnline::MapName(bonusMapIndex) + ": " +
             LocalizationManager::L("BONUSMAP_CHANNEL_ENTER", "IŞINLANMA {0} SANİYE");
  }
  countdown->Show(seconds, format);
}

void PlayerItemInventoryOnline::TargetTalismanChannelUpdate(int32_t seconds) {
  if (auto* countdown = scene().First<TalismanChannelCountdownUI>(Object::Which::All))
    countdown->UpdateSeconds(seconds);
}

void PlayerItemInventoryOnline::TargetTalismanChannelHide() {
  if (auto* countdown = scene().First<TalismanChannelCountdownUI>(Object::Which::All)) countdown->Hide();
}

void PlayerItemInventoryOnline::TargetTalismanChannelCancelled(std::string reason) {
  TargetTalismanChannelHide();
  RewardMessageUI::Notify(reason);
}
