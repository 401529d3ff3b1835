// All ships of the game, as content/art/ships.json dresses them, by their hulls.
#pragma once

#include "Art.h"
#include "world/ships/ShipModel.h"

struct DressedShip {
  std::string name;  // "skin_1"
  Dress dress;
};

struct Fleet {
  Hull hull;
  std::vector<DressedShip> ships;
};

// The largest first, so that no core is left alone with one at the end.
std::vector<Fleet> ReadFleets(const ArtFolder& folder);
