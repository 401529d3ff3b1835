/*
 * Answers look-ups from the shared catalogues that Content() returns. Nothing is cached here: each
 * call goes to the live data, so a change made through Content() shows at the next call. The
 * pointers returned lead into that data and belong to it. Most functions pass an id on to one
 * catalogue, while maps, quests by level, trophies by shelf and battle ranks are found by walking
 * a list. ContentOf() gives a whole part by its type, for callers that know the type but not the
 * member.
 */
#include "common/content/Databases.h"

#include <algorithm>
#include <tuple>

#include "common/content/Catalogues.h"
#include "common/maps/MapRulesOnline.h"

namespace {

// Collects pointers to the matching records in catalogue order. They point into the list, so the
// list must outlive the result.
template <class Record, class Matches>
std::vector<const Record*> Select(const Catalogue<Record>& list, Matches matches) {
  std::vector<const Record*> selected;
  for (const Record& record : list) {
    if (matches(record)) selected.push_back(&record);
  }
  return selected;
}

}  // namespace

// Ties references to the parts into a tuple and picks the one whose type is Part. std::get by type
// compiles only if that type occurs exactly once, so the four markets, which share a type, are
// left out. A new part must have a type of its own.
template <class Part>
Part& ContentOf() {
  Catalogues& content = Content();
  // The star unwraps a ContentFile to its value, so callers ask for PlayerShipTemplate and not for
  // the file around it. The tuple is temporary but holds only references, so the result stays
  // valid after it is gone.
  return std::get<Part&>(std::tie(
      *content.playerShip, content.skins, content.sails, content.pirates, content.decks, content.ammunition,
      content.cannons, content.harpoons, content.items, content.starterPacks, content.premiums,
      content.coinPackages, content.redeemCodes, content.auction, *content.mojo, content.workshop,
      content.chests, content.glitter, *content.lootPlaces, content.npcs, *content.rosters, *content.admirals,
      content.monsters, *content.monsterPlaces, *content.bonusMaps, content.quests, content.trophyShelves,
      content.trophies, *content.dailyMissions, content.contracts, *content.loginBonus, content.battleRanks,
      content.ranks, content.towers, *content.castles, *content.invites, *content.chatWords,
      *content.harbourPeople, *content.halloween, *content.hunts, *content.eventQuests, content.roamingShips,
      *content.pearlEvent, *content.maps, content.mapLevels, content.islandShapes, content.islands,
      *content.scenery));
}
// The template's body is visible only in this file, so other files can link only to the types
// instantiated here. The compiler deduces Part from the return type. A part added to the tuple
// above needs a line here as well.
template PlayerShipTemplate& ContentOf();
template Catalogue<ShipSkinDefinition>& ContentOf();
template Catalogue<SailDefinition>& ContentOf();
template Catalogue<PirateDefinition>& ContentOf();
template Catalogue<DeckDefinition>& ContentOf();
template Catalogue<AmmoDefinition>& ContentOf();
template Catalogue<CannonDefinition>& ContentOf();
template Catalogue<HarpoonDefinition>& ContentOf();
template Catalogue<UsableItemDefinition>& ContentOf();
template Catalogue<StarterPackDefinition>& ContentOf();
template Catalogue<PremiumDefinition>& ContentOf();
template Catalogue<CoinPackageDefinition>& ContentOf();
template Catalogue<RedeemCodeDefinition>& ContentOf();
template Catalogue<AuctionDefinition>& ContentOf();
template MojoRewardDefinition& ContentOf();
template Catalogue<WorkshopRecipe>& ContentOf();
template Catalogue<ChestDefinition>& ContentOf();
template Catalogue<GlitterDefinition>& ContentOf();
template LootPlaces& ContentOf();
template Catalogue<NpcTemplate>& ContentOf();
template std::vector<NpcSpawnEntry>& ContentOf();
template std::vector<AdmiralSpawnRule>& ContentOf();
template Catalogue<MonsterTemplate>& ContentOf();
template std::vector<MonsterMapEntry>& ContentOf();
template BonusMapDatabase& ContentOf();
template Catalogue<QuestDefinition>& ContentOf();
template Catalogue<TrophyShelfDefinition>& ContentOf();
template Catalogue<TrophyDefinition>& ContentOf();
template DailyMissionDefinition& ContentOf();
template Catalogue<WeeklyContract>& ContentOf();
template LoginBonusDefinition& ContentOf();
template Catalogue<BattleRankDefinition>& ContentOf();
template Catalogue<RankDefinition>& ContentOf();
template Catalogue<IslandTowerDefinition>& ContentOf();
template CastleDatabase& ContentOf();
template InviteDatabase& ContentOf();
template ChatWordLists& ContentOf();
template std::vector<std::string>& ContentOf();
template HalloweenEventDefinition& ContentOf();
template std::vector<HuntEventDefinition>& ContentOf();
template EventQuestRotation& ContentOf();
template Catalogue<RoamingShipEvent>& ContentOf();
template PearlEventConfig& ContentOf();
template std::vector<MapDefinition>& ContentOf();
template Catalogue<MapLevelEntry>& ContentOf();
template Catalogue<IslandShape>& ContentOf();
template Catalogue<IslandPlacement>& ContentOf();
template std::vector<IslandPlacement>& ContentOf();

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

// Walks the list and takes the first map with this number and layer; null if there is none.
const MapDefinition* MapDatabaseOnline::GetMap(int32_t mapNumber, int32_t mapLayer) {
  // The single entry of a bonus map has layer 1, so whichever layer the caller passes is replaced
  // before the search.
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
  // Only quests for exactly this level. A captain of level 5 gets none of those for level 4 from
  // here.
  return Select(Content().quests, [&](const QuestDefinition& quest) { return quest.requiredLevel == level; });
}

const TrophyShelfDefinition* TrophyDatabase::GetShelf(std::string_view shelfId) {
  return Content().trophyShelves.Find(shelfId);
}

const TrophyDefinition* TrophyDatabase::GetTrophy(std::string_view trophyId) {
  return Content().trophies.Find(trophyId);
}

// An unknown shelf gives an empty list, not an error.
std::vector<const TrophyDefinition*> TrophyDatabase::GetTrophiesForShelf(std::string_view shelfId) {
  return Select(Content().trophies,
                [&](const TrophyDefinition& trophy) { return trophy.shelfId == shelfId; });
}

const BattleRankDefinition* BattleRankDatabase::GetRankById(int32_t rankId) {
  return Content().battleRanks.Find(rankId);
}

// The ranks rise with their points.
const BattleRankDefinition* BattleRankDatabase::GetRankByPoint(int64_t battlePoint) {
  // Stays null if the points are below those of the first rank, or if there are no ranks.
  const BattleRankDefinition* reached = nullptr;
  for (const BattleRankDefinition& rank : Content().battleRanks) {
    // Keeps overwriting, so the last rank reached wins, which is the highest only because the
    // ranks rise. With ranks at 0, 100 and 500, 250 points pass the first two and end at the one
    // for 100.
    if (rank.requiredBattlePoint <= battlePoint) reached = &rank;
  }
  return reached;
}

const BattleRankDefinition* BattleRankDatabase::GetNextRank(int64_t battlePoint) {
  for (const BattleRankDefinition& rank : Content().battleRanks) {
    // Strictly above, so a rank just reached is not its own next one: with ranks at 0, 100 and
    // 500, exactly 100 points give the one for 500. Null once the highest is reached.
    if (rank.requiredBattlePoint > battlePoint) return &rank;
  }
  return nullptr;
}

int64_t BattleRankDatabase::GetGoal(int64_t battlePoint) {
  const BattleRankDefinition* rank = GetNextRank(battlePoint);
  // No rank lies above, so the goal stays at the highest one. With ranks at 0, 100 and 500, 250
  // points give 500 and so do 900. The result is 0 only when there are no ranks at all.
  if (!rank) rank = GetRankByPoint(battlePoint);
  return rank ? rank->requiredBattlePoint : 0;
}
