#include "game/hud/ItemPanelUI.h"

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogue.h"
#include "common/content/Databases.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/hud/CooldownLabel.h"
#include "game/npc/PlayerBonusMapOnline.h"

namespace {

int32_t PausedWave(int32_t map) {
  const auto* runs = OfOwnShip<PlayerBonusMapOnline>();
  return runs ? runs->StateOf(map).pausedWave : 0;
}

}  // namespace

std::string ItemPanelUI::EffectOf(const UsableItemDefinition& item) {
  const auto percent = [](float share) { return RoundHalfEven(share * 100); };
  const int seconds = RoundHalfEven(item.durationSeconds);
  switch (UseOf(item)) {
    case ItemUse::BonusMap: {
      const BonusMapDatabase& maps = ContentOf<BonusMapDatabase>();
      const int32_t map = maps.IndexOfMapItem(item.itemId);
      return FormatOrRaw(L("BONUSMAP_ITEM_DESC", "Seni dalgaya ışınlar: {0}/{1}"),
                         std::max(PausedWave(map), 1), maps.Get(map)->waves.size());
    }
    case ItemUse::Scout:
      return FormatOrRaw(L("ITEM_SCOUT_DESCRIPTION", "{0} sn  menzil"), seconds);
    case ItemUse::Throw:
      return (item.slowDuration < 1
                  ? FormatOrRaw(L("UI_DAMAGE_LABEL", "Hasar: {0}"), Grouped(item.damage))
                  : FormatOrRaw(L("ITEM_SLOW_DESCRIPTION", "{0} sn  %{1} yavaşlatma"),
                                RoundHalfEven(item.slowDuration), percent(1 - item.slowMultiplier))) +
             " · " + Decimal(item.maxRange) + " m";
    case ItemUse::Heal:
      return Format("+{0} {1}", Grouped(item.healAmount), HudUi::L("Can", "HP"));
    case ItemUse::Talisman:
      return HudUi::L("Seni av haritasına götürür.", "Takes you to the Hunt Map.");
    case ItemUse::StealthLight:
      return HudUi::L("Görünmez", "Invisible") + " · " + CooldownLabel::Format(item.durationSeconds);
    case ItemUse::Speed:
      return FormatOrRaw(L("ITEM_SPEED_DESCRIPTION", "{0} sn  %{1} hız"), seconds,
                         percent(item.speedMultiplier - 1));
    case ItemUse::Switch:
      return item.isPowderBuff ? HudUi::L("Hasar +%10", "Damage +10%")
                               : HudUi::L("Alınan hasar −%10", "Damage taken −10%");
    case ItemUse::MapPiece:
    case ItemUse::None:
      return {};
  }
  return {};
}

// Boosts have a panel of their own, keys and pieces of maps are not used from here.
bool ItemPanelUI::Lists(const UsableItemDefinition& item) const {
  const ItemUse use = UseOf(item);
  return use != ItemUse::Switch && use != ItemUse::None && use != ItemUse::MapPiece;
}

std::vector<StockPanelUI::Kind> ItemPanelUI::Kinds() const {
  const auto* inventory = OfOwnShip<PlayerItemInventoryOnline>();
  if (!inventory) return {};
  std::vector<Kind> kinds;
  const auto add = [&](const std::string& itemId, int32_t amount) {
    const UsableItemDefinition* item = ItemDatabase::GetItem(itemId);
    if (!item || !Lists(*item)) return;
    const bool isOn =
        (item->isPowderBuff && inventory->powderEnabled) || (item->isShieldBuff && inventory->shieldEnabled);
    kinds.push_back({.action = UseOf(*item) == ItemUse::Switch ? HotbarAction::BuffItem : HotbarAction::Item,
                     .id = itemId,
                     .name = L(item->nameKey, item->displayName),
                     .icon = item->GetMainIcon(),
                     .amount = amount,
                     .isSelected = isOn,
                     .note = EffectOf(*item),
                     .needsNone = amount < 1});
  };
  const BonusMapDatabase& maps = ContentOf<BonusMapDatabase>();
  for (int32_t map = 0; map < maps.Count(); ++map) {
    const std::string& itemId = maps.Get(map)->mapItemId;
    if (PausedWave(map) > 0 && inventory->GetItemAmount(itemId) < 1) add(itemId, 0);
  }
  for (const auto& [itemId, amount] : inventory->itemAmounts) {
    if (amount > 0) add(itemId, amount);
  }
  return kinds;
}
