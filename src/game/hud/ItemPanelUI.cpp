#include "game/hud/ItemPanelUI.h"

#include "common/content/Databases.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/hud/OwnShip.h"

std::vector<StockPanelUI::Kind> ItemPanelUI::Kinds() const {
  const auto* inventory = OfOwnShip<PlayerItemInventoryOnline>();
  if (!inventory) return {};
  std::vector<Kind> kinds;
  for (const auto& [itemId, amount] : inventory->itemAmounts) {
    const UsableItemDefinition* item = ItemDatabase::GetItem(itemId);
    if (!item || amount < 1 || !Lists(*item)) continue;
    const bool isOn =
        (item->isPowderBuff && inventory->powderEnabled) || (item->isShieldBuff && inventory->shieldEnabled);
    kinds.push_back({.action = item->isToggleBuffItem ? HotbarAction::BuffItem : HotbarAction::Item,
                     .id = itemId,
                     .name = LocalizationManager::L(item->nameKey, item->displayName),
                     .icon = item->GetMainIcon(),
                     .amount = amount,
                     .isSelected = isOn});
  }
  return kinds;
}
