// Everything that the designers author: one member for each file below content/.
#pragma once

#include "base/Files.h"
#include "game/combat/AmmoDefinition.h"
#include "game/combat/CannonDefinition.h"
#include "game/combat/HarpoonDefinition.h"
#include "game/combat/PlayerShipTemplate.h"
#include "game/combat/ShipSkinDefinition.h"
#include "game/content/Catalogue.h"
#include "game/economy/DeckDefinition.h"
#include "game/economy/PirateDefinition.h"
#include "game/economy/SailDefinition.h"

struct Catalogues {
  ContentFile<PlayerShipTemplate> playerShip{"ships/player"};
  Catalogue<ShipSkinDefinition> skins{"ships/skins"};
  Catalogue<SailDefinition> sails{"ships/sails"};
  Catalogue<PirateDefinition> pirates{"ships/pirates"};
  Catalogue<DeckDefinition> decks{"ships/decks"};

  Catalogue<AmmoDefinition> ammunition{"weapons/ammunition"};
  Catalogue<CannonDefinition> cannons{"weapons/cannons"};
  Catalogue<HarpoonDefinition> harpoons{"weapons/harpoons"};
};

// Throws ContentError, with a line for each fault, unless every id is unique, every reference known and every
// value in range.
Catalogues LoadCatalogues(const Path& contentFolder);
