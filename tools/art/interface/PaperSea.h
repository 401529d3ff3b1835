// The sea of the sign-in picture and of the logo: rows of waves as if cut from paper, and a three-master in
// profile.
#pragma once

#include <string>
#include <vector>

#include "Paint.h"

struct WaveRow {
  float y = 0;  // of the calm water
  float height = 0, length = 0;
  float shift = 0;   // sets its crests apart from those of the other rows
  float lip = 0;     // how thick the paler edge of a crest is
  std::string edge;  // the paint of that edge, over the whole row
  std::string water;
};
JSON_RECORD(WaveRow, y, height, length, shift, lip, edge, water)

// Fills the sea's box from the row's crests downwards. `time` runs from 0 to 1, where the waves are as at 0.
void DrawWaves(cairo_t* cairo, const WaveRow& row, Box sea, const Palette& palette, double time = 0);

struct ProfileSail {
  float y = 0, height = 0;
  float head = 0, foot = 0;  // widths above and below
};
JSON_RECORD(ProfileSail, y, height, head, foot)

struct ProfileMast {
  float x = 0, top = 0, foot = 0;
  float flag = 0;  // its length
  std::vector<ProfileSail> sails;
};
JSON_RECORD(ProfileMast, x, top, foot, flag, sails)

// content/art/three-master.json: on a grid of 400, bow to the left, wind from the right.
struct ShipProfile {
  std::vector<ProfileMast> masts;
  std::string rigging;
  std::vector<std::string> staysails;
  std::string hull, stripe, windows;
};
JSON_RECORD(ShipProfile, masts, rigging, staysails, hull, stripe, windows)

struct ShipColors {
  std::string hull, stripe, windows, spars, sails, flag;
  std::string light;  // on the edges of the sails
};
JSON_RECORD(ShipColors, hull, stripe, windows, spars, sails, flag, light)

struct PlacedShip {
  Vec2 at;
  float scale = 1;
  ShipColors colors;
};
JSON_RECORD(PlacedShip, at, scale, colors)

void DrawShip(cairo_t* cairo, const ShipProfile& ship, const ShipColors& colors, const Palette& palette);
