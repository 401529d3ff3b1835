/*
 * Sorts an item into exactly one ItemUse: the first test that holds decides, so the order ranks
 * items with several flags, and the map database goes before them all.
 */
#include "common/content/UsableItemDefinition.h"

#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogue.h"

ItemUse UseOf(const UsableItemDefinition& item, const BonusMapDatabase& maps) {
  if (maps.IndexOfMapItem(item.itemId) >= 0) return ItemUse::BonusMap;
  if (maps.IndexOfPieceItem(item.itemId) >= 0) return ItemUse::MapPiece;
  if (item.isTortugaLight) return ItemUse::StealthLight;
  if (item.isHealItem) return ItemUse::Heal;
  if (item.isTeleportTalisman) return ItemUse::Talisman;
  if (item.isRangeScoutItem) return ItemUse::Scout;
  if (item.isToggleBuffItem || item.isPowderBuff || item.isShieldBuff) return ItemUse::Switch;
  if (item.isProjectileItem) return ItemUse::Throw;
  // Comes last because speedMultiplier starts at 1.25, which alone means Speed; None takes a value
  // of 1 or less.
  return item.speedMultiplier > 1 ? ItemUse::Speed : ItemUse::None;
}

ItemUse UseOf(const UsableItemDefinition& item) {
  return UseOf(item, ContentOf<BonusMapDatabase>());
}
