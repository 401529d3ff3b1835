// Everything that the designers author: one member for each file below content/.
#pragma once

#include "common/content/AmmoDefinition.h"
#include "common/content/AuctionDefinition.h"
#include "common/content/BonusMapDatabase.h"
#include "common/content/CannonDefinition.h"
#include "common/content/CastleDatabase.h"
#include "common/content/Catalogue.h"
#include "common/content/ChatWordLists.h"
#include "common/content/DailyMissionDefinition.h"
#include "common/content/DeckDefinition.h"
#include "common/content/EventDefinitions.h"
#include "common/content/HarpoonDefinition.h"
#include "common/content/InviteDatabase.h"
#include "common/content/IslandTowerDefinition.h"
#include "common/content/LoginBonusDefinition.h"
#include "common/content/MarketItemDefinition.h"
#include "common/content/MojoRewardDefinition.h"
#include "common/content/MonsterTemplate.h"
#include "common/content/NpcPlaces.h"
#include "common/content/NpcTemplate.h"
#include "common/content/PirateDefinition.h"
#include "common/content/PlayerShipTemplate.h"
#include "common/content/PurchaseDefinitions.h"
#include "common/content/QuestDefinition.h"
#include "common/content/RankDefinitions.h"
#include "common/content/SailDefinition.h"
#include "common/content/SeaLootDefinitions.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/content/StarterPackDefinition.h"
#include "common/content/TrophyDefinition.h"
#include "common/content/UsableItemDefinition.h"
#include "common/content/WeeklyContractDefinition.h"
#include "common/content/WorkshopDefinition.h"
#include "common/maps/MapCharts.h"
#include "engine/Resources.h"

// Holds the loaded game content, with two kinds of members: a Catalogue, whose records are found
// by id, and a ContentFile, one value reached with * or ->. The string in each initializer is the
// path of its file without ".json", which the loader appends when it opens the file and when it
// reports a fault. Records refer to each other by id across members, so a reference can be checked
// only when the member it points to has been filled. Look-ups elsewhere go through the shared copy
// that Content() returns.
struct Catalogues {
  ContentFile<PlayerShipTemplate> playerShip{"ships/player"};
  Catalogue<ShipSkinDefinition> skins{"ships/skins"};
  Catalogue<SailDefinition> sails{"ships/sails"};
  Catalogue<PirateDefinition> pirates{"ships/pirates"};
  Catalogue<DeckDefinition> decks{"ships/decks"};

  Catalogue<AmmoDefinition> ammunition{"weapons/ammunition"};
  Catalogue<CannonDefinition> cannons{"weapons/cannons"};
  Catalogue<HarpoonDefinition> harpoons{"weapons/harpoons"};

  Catalogue<UsableItemDefinition> items{"economy/items"};
  // The four markets share one record type. ContentOf() picks a part by its type and so cannot
  // offer them; code that needs one takes it by name from Content(). The economy group completes
  // and checks all four with the same functions.
  Catalogue<MarketItemDefinition> market{"economy/market"};
  Catalogue<MarketItemDefinition> blackMarket{"economy/black-market"};
  Catalogue<MarketItemDefinition> vipMarket{"economy/vip-market"};
  Catalogue<MarketItemDefinition> parkedOffers{
      "economy/parked-offers"};  // in no market; the website has them
  Catalogue<StarterPackDefinition> starterPacks{"economy/packs"};
  Catalogue<PremiumDefinition> premiums{"economy/premium"};
  Catalogue<CoinPackageDefinition> coinPackages{"economy/coins"};
  // A code may leave its premium id empty. Its item rewards carry no kind, so their ids are looked
  // for among items, ammunition, cannons, harpoons and sails.
  Catalogue<RedeemCodeDefinition> redeemCodes{"economy/codes"};
  // A lot may leave out its name and icon, which are then copied from the goods it sells.
  Catalogue<AuctionDefinition> auction{"economy/auction"};
  ContentFile<MojoRewardDefinition> mojo{"economy/mojo"};
  // A recipe turns one cannon into a different one; both ids must be in cannons.
  Catalogue<WorkshopRecipe> workshop{"economy/workshop"};
  // A chest names the key that opens it by an id from items. The maps it lies on are in
  // lootPlaces.
  Catalogue<ChestDefinition> chests{"economy/chests"};
  Catalogue<GlitterDefinition> glitter{"economy/glitter"};
  // Must have exactly one row of chests and one of glitter for each layer of each sea map.
  ContentFile<LootPlaces> lootPlaces{"economy/loot-places"};

  Catalogue<NpcTemplate> npcs{"enemies/npcs"};
  ContentFile<std::vector<NpcSpawnEntry>> rosters{"enemies/rosters"};
  ContentFile<std::vector<AdmiralSpawnRule>> admirals{"enemies/admirals"};
  Catalogue<MonsterTemplate> monsters{"enemies/monsters"};
  ContentFile<std::vector<MonsterMapEntry>> monsterPlaces{"enemies/monster-places"};
  ContentFile<BonusMapDatabase> bonusMaps{"BonusMaps/BonusMapDatabase"};

  Catalogue<QuestDefinition> quests{"progression/quests"};
  Catalogue<TrophyShelfDefinition> trophyShelves{"progression/trophy-shelves"};
  Catalogue<TrophyDefinition> trophies{"progression/trophies"};
  ContentFile<DailyMissionDefinition> dailyMissions{"DailyMissions/DailyMissionDefinition"};
  Catalogue<WeeklyContract> contracts{"WeeklyContracts"};
  ContentFile<LoginBonusDefinition> loginBonus{"LoginBonus/LoginBonusDefinition"};
  // The order in the file matters: look-ups by points walk the ranks from first to last and expect
  // requiredBattlePoint to rise.
  Catalogue<BattleRankDefinition> battleRanks{"progression/battle-ranks"};
  Catalogue<RankDefinition> ranks{"progression/ranks"};

  Catalogue<IslandTowerDefinition> towers{"guild/towers"};
  ContentFile<CastleDatabase> castles{"Castles/CastleDatabase"};
  ContentFile<InviteDatabase> invites{"Invite/InviteDatabase"};
  ContentFile<ChatWordLists> chatWords{"guild/word-lists"};
  // ContentOf() finds this list by its bare type, a vector of strings, so a second part of that
  // type in its list would not compile.
  ContentFile<std::vector<std::string>> harbourPeople{"guild/harbour-people"};  // first names

  ContentFile<HalloweenEventDefinition> halloween{"events/autumn"};
  ContentFile<std::vector<HuntEventDefinition>> hunts{"events/hunt"};
  ContentFile<EventQuestRotation> eventQuests{"events/event-quests"};
  Catalogue<RoamingShipEvent> roamingShips{"events/roaming"};
  ContentFile<PearlEventConfig> pearlEvent{"PearlEventConfig"};

  // A plain list rather than a Catalogue, since a map is found by number and layer together and
  // not by a single id.
  ContentFile<std::vector<MapDefinition>> maps{"world/maps"};
  Catalogue<MapLevelEntry> mapLevels{"world/map-levels"};
  Catalogue<IslandShape> islandShapes{"world/island-shapes"};
  Catalogue<IslandPlacement> islands{"world/islands"};  // that guilds conquer
  // The same row type as islands, but in a vector instead of a Catalogue. That difference lets
  // ContentOf() tell the two apart.
  ContentFile<std::vector<IslandPlacement>> scenery{"world/scenery"};
};

// Throws ContentError, with a line for each fault, unless every id is unique, every reference known and every
// value in range.
Catalogues LoadCatalogues(const Resources& resources);

// The running program's own copy, loaded at the first call: the start makes it, so that a fault stops the
// start. Operators' settings change it. A program without resource folders has empty catalogues, which its
// test fills.
Catalogues& Content();
