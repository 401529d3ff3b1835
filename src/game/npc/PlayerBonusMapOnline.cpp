#include "game/npc/PlayerBonusMapOnline.h"

#include "base/Text.h"
#include "common/content/Catalogues.h"
#include "common/localization/LocalizationManager.h"

std::string PlayerBonusMapOnline::MapName(int32_t index) {
  const BonusMapDatabase::MapDef* map = Content().bonusMaps->Get(index);
  return map ? LocalizationManager::L("BONUSMAP_NAME_" + ToUpper(map->id), map->displayName) : "?";
}

std::string PlayerBonusMapOnline::MapTitle(int32_t mapNumber) {
  const int32_t index = Content().bonusMaps->IndexOfMapNumber(mapNumber);
  return index >= 0 ? MapName(index) : LocalizationManager::L("BONUSMAP_TITLE", "Bonus Harita");
}
