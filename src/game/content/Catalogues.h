// Everything that the designers author: one member for each file below content/.
#pragma once

#include "base/Files.h"
#include "game/combat/AmmoDefinition.h"
#include "game/combat/CannonDefinition.h"
#include "game/combat/HarpoonDefinition.h"
#include "game/combat/PlayerShipTemplate.h"
#include "game/combat/ShipSkinDefinition.h"
#include "game/content/Catalogue.h"
#include "game/economy/AuctionDefinition.h"
#include "game/economy/DeckDefinition.h"
#include "game/economy/MarketItemDefinition.h"
#include "game/economy/MojoRewardDefinition.h"
#include "game/economy/PirateDefinition.h"
#include "game/economy/PurchaseDefinitions.h"
#include "game/economy/SailDefinition.h"
#include "game/economy/SeaLootDefinitions.h"
#include "game/economy/StarterPackDefinition.h"
#include "game/economy/UsableItemDefinition.h"
#include "game/economy/WorkshopDefinition.h"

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
  Catalogue<MarketItemDefinition> market{"economy/market"};
  Catalogue<MarketItemDefinition> blackMarket{"economy/black-market"};
  Catalogue<MarketItemDefinition> vipMarket{"economy/vip-market"};
  Catalogue<StarterPackDefinition> starterPacks{"economy/packs"};
  Catalogue<PremiumDefinition> premiums{"economy/premium"};
  Catalogue<CoinPackageDefinition> coinPackages{"economy/coins"};
  Catalogue<RedeemCodeDefinition> redeemCodes{"economy/codes"};
  Catalogue<AuctionDefinition> auction{"economy/auction"};
  ContentFile<MojoRewardDefinition> mojo{"economy/mojo"};
  Catalogue<WorkshopRecipe> workshop{"economy/workshop"};
  Catalogue<ChestDefinition> chests{"economy/chests"};
  Catalogue<GlitterDefinition> glitter{"economy/glitter"};
  ContentFile<LootPlaces> lootPlaces{"economy/loot-places"};
};

// Throws ContentError, with a line for each fault, unless every id is unique, every reference known and every
// value in range.
Catalogues LoadCatalogues(const Path& contentFolder);
