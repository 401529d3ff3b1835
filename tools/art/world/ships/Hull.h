// The shape of a ship, as content/art/hulls.json gives it. Lengths are pixels of a frame of 128; places along
// the ship are shares of its length, from 0 at the stern to 1 at the bow.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"
#include "world/render/Space.h"

enum class ForeAndAftSail { None, Gaff, Lateen, Battened };
ENUM_NAMES(ForeAndAftSail, None, Gaff, Lateen, Battened)

struct SquareSails {
  int32_t count = 0;
  float from = 20, height = 50, width = 35;  // of all together; the lowest is the widest
};
JSON_RECORD(SquareSails, count, from, height, width)

struct Mast {
  float place = 0.5f, height = 80, thickness = 1.5f, rake = 0;
  SquareSails square;
  ForeAndAftSail foreAndAft = ForeAndAftSail::None;
};
JSON_RECORD(Mast, place, height, thickness, rake, square, foreAndAft)

// A part of the deck that stands higher than the waist.
struct RaisedDeck {
  float end = 0, height = 0;
};
JSON_RECORD(RaisedDeck, end, height)

struct Guns {
  int32_t rows = 1, inRow = 6;
  float lowest = 5, spacing = 6.4f;  // heights of the rows
};
JSON_RECORD(Guns, rows, inRow, lowest, spacing)

struct Fittings {
  Color deck = Color::Hex(0xC2935A), inside = Color::Hex(0x8A3A2A), mast = Color::Hex(0xA8703A),
        yard = Color::Hex(0x5A3A26), rail = Color::Hex(0xD29A3C), gilding = Color::Hex(0xDCA23A);
};
JSON_RECORD(Fittings, deck, inside, mast, yard, rail, gilding)

struct Hull {
  float length = 80, beam = 30, freeboard = 10;
  float sheerAtBow = 4, sheerAtStern = 5;  // how far the ends rise
  RaisedDeck quarterdeck{0.3f, 2}, poop{0.14f, 0}, forecastle{0.82f, 0};
  float bulwark = 3, tumblehome = 0.16f, sternWidth = 0.74f, bowBluntness = 2.4f, bowRake = 6, sternRake = 4;
  Guns guns;
  float bowsprit = 14, bowspritRise = 7;
  int32_t jibs = 1, lanterns = 1;
  bool sternWindows = true;
  float figurehead = 1;
  float shell = 0;  // height of an armoured roof with spikes
  bool icebreaker = false, phantom = false;
  bool streamers = false;  // long pennants; looks of ships.json may have them too
  std::vector<Mast> masts;
  Fittings fittings;

  // Height of the rail above the middle of the ship's own, and above the water.
  float SheerAt(float place) const;
  float RailAt(float place) const;
  float DeckAt(float place) const { return RailAt(place) - bulwark; }
  // The planking at a height; side is 1 for port, -1 for starboard.
  Vec3 SideAt(float place, float height, float side) const;
  float Along(float place) const { return length * (place - 0.5f); }
};
JSON_RECORD(Hull, length, beam, freeboard, sheerAtBow, sheerAtStern, quarterdeck, poop, forecastle, bulwark,
            tumblehome, sternWidth, bowBluntness, bowRake, sternRake, guns, bowsprit, bowspritRise, jibs,
            lanterns, sternWindows, figurehead, shell, icebreaker, phantom, streamers, masts, fittings)
