/*
 * Names a bonus map for the player, by its catalogue index or its map number; an unknown index
 * gives "?", an unknown number a general title.
 */
#include "game/npc/PlayerBonusMapOnline.h"

#include "base/Text.h"
#include "common/content/BonusMapDatabase.h"
#include "common/content/Catalogue.h"
#include "common/localization/LocalizationManager.h"

std::string PlayerBonusMapOnline::MapName(int32_t index) {
  const BonusMapDatabase::MapDef* map = ContentOf<BonusMapDatabase>().Get(index);
  return map ? LocalizationManager::L("BONUSMAP_NAME_" + ToUpper(map->id), map->displayName) : "?";
}

std::string PlayerBonusMapOnline::MapTitle(int32_t mapNumber) {
  // A negative index means the catalogue has no such number.
  const int32_t index = ContentOf<BonusMapDatabase>().IndexOfMapNumber(mapNumber);
  return index >= 0 ? MapName(index) : LocalizationManager::L("BONUSMAP_TITLE", "Bonus Harita");
}
