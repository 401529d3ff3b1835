/*
 * Looks a rank's name up under its id, such as "RANK_NAME_3", and passes the Turkish rankName
 * along.
 */
#include "common/content/RankDefinitions.h"

#include "common/localization/LocalizationManager.h"

std::string BattleRankDefinition::Name() const {
  return LocalizationManager::L("BATTLE_RANK_NAME_" + std::to_string(rankId), rankName);
}

std::string RankDefinition::Name() const {
  return LocalizationManager::L("RANK_NAME_" + std::to_string(rankId), rankName);
}
