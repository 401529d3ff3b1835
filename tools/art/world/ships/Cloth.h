// Sails: cloth with seams, an emblem, and holes where it has been shot at.
#pragma once

#include "base/Json.h"
#include "world/render/Mesh.h"

enum class Emblem {
  None,
  Disc,
  Cross,
  Sun,
  Skull,
  Crescent,
  Star,
  Stripes,
  Waves,
  Chevron,
  Border,
  BandsAcross,
  BandsUpright,
};
ENUM_NAMES(Emblem, None, Disc, Cross, Sun, Skull, Crescent, Star, Stripes, Waves, Chevron, Border,
           BandsAcross, BandsUpright)

struct Cloth {
  Color lit = Color::Hex(0xFBE9C6), shade = Color::Hex(0xDBA970);
  Color emblem = Color::Hex(0xB5382F);
  std::optional<Color> secondBand;  // of flags with two colours; else the emblem's
  std::optional<Color> glow;        // of phantoms; else green
  std::optional<Color> foot;        // into which the sails are dyed downwards
};
JSON_RECORD(Cloth, lit, shade, emblem, secondBand, glow, foot)

enum class Wear { Whole, Ghostly, ShotThrough };

struct SailSize {
  float width, height;
  int seed;  // one for each sail of a ship, so that no two tear alike
  Emblem emblem = Emblem::None;
  float emblemSize = 0.5f;  // half its width, as a share of half the sail's
  bool battened = false;
};

// The sail's grid must give u from -1 to 1 across and v from 0 at the head to 1 at the foot.
Material SailCloth(const Cloth& cloth, const SailSize& size, Wear wear);
