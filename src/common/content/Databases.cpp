#include "common/content/Databases.h"

#include <algorithm>

#include "common/content/Catalogues.h"
#include "common/maps/MapRulesOnline.h"

namespace {

template <class Record, class Matches>
std::vector<const Record*> Select(const Catalogue<Record>& list, Matches matches) {
  std::vector<const Record*> selected;
  for (const Record& record : list) {
    if (matches(record)) selected.push_back(&record);
  }
  return selected;
}

}  // namespace

const AmmoDefinition* AmmoDatabase::GetAmmo(std::string_view ammoId) {
  return Content().ammunition.Find(ammoId);
}

const CannonDefinition* CannonDatabase::GetCannon(std::string_view cannonId) {
  return Content().cannons.Find(cannonId);
}

const HarpoonDefinition* HarpoonDatabase::Get(std::string_view harpoonId) {
  return Content().harpoons.Find(harpoonId);
}

const SailDefinition* SailDatabase::GetSail(std::string_view sailId) {
  return Content().sails.Find(sailId);
}

const PirateDefinition* PirateDatabase::GetPirate(std::string_view pirateId) {
  return Content().pirates.Find(pirateId);
}

const UsableItemDefinition* ItemDatabase::GetItem(std::string_view itemId) {
  return Content().items.Find(itemId);
}

const GlitterDefinition* GlitterDatabase::Get(std::string_view glitterId) {
  return Content().glitter.Find(glitterId);
}

const StarterPackDefinition* StarterPackDatabase::GetPack(std::string_view packId) {
  return Content().starterPacks.Find(packId);
}

const PremiumDefinition* PremiumDatabase::Get(std::string_view premiumId) {
  return Content().premiums.Find(premiumId);
}

const CoinPackageDefinition* CoinPackageDatabase::GetPackage(std::string_view packId) {
  return Content().coinPackages.Find(packId);
}

const MapDefinition* MapDatabaseOnline::GetMap(int32_t mapNumber, int32_t mapLayer) {
  if (MapRulesOnline::IsBonusMap(mapNumber)) mapLayer = 1;
  const std::vector<MapDefinition>& maps = *Content().maps;
  const auto found = std::ranges::find_if(
      maps, [&](const MapDefinition& map) { return map.mapNumber == mapNumber && map.mapLayer == mapLayer; });
  return found == maps.end() ? nullptr : &*found;
}

const QuestDefinition* QuestDatabase::GetQuest(std::string_view questId) {
  return Content().quests.Find(questId);
}

std::vector<const QuestDefinition*> QuestDatabase::GetQuestsForLevel(int32_t level) {
  return Select(Content().quests, [&](const QuestDefinition& quest) { return quest.requiredLevel == level; });
}

const TrophyShelfDefinition* TrophyDatabase::GetShelf(std::string_view shelfId) {
  return Content().trophyShelves.Find(shelfId);
}

const TrophyDefinition* TrophyDatabase::GetTrophy(std::string_view trophyId) {
  return Content().trophies.Find(trophyId);
}

std::vector<const TrophyDefinition*> TrophyDatabase::GetTrophiesForShelf(std::string_view shelfId) {
  return Select(Content().trophies,
                [&](const TrophyDefinition& trophy) { return trophy.shelfId == shelfId; });
}

const BattleRankDefinition* BattleRankDatabase::GetRankById(int32_t rankId) {
  return Content().battleRanks.Find(rankId);
}

// The ranks rise with their points.
const BattleRankDefinition* BattleRankDatabase::GetRankByPoint(int64_t battlePoint) {
  const BattleRankDefinition* reached = nullptr;
  for (const BattleRankDefinition& rank : Content().battleRanks) {
    if (rank.requiredBattlePoint <= battlePoint) reached = &rank;
  }
  return reached;
}

const BattleRankDefinition* BattleRankDatabase::GetNextRank(int64_t battlePoint) {
  for (const BattleRankDefinition& rank : Content().battleRanks) {
    if (rank.requiredBattlePoint > battlePoint) return &rank;
  }
  return nullptr;
}
