// The national flags: one picture with a cell for each, and the list by which the game finds them.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "Art.h"

// A flag is a list of layers on a field 60 wide and 40 high. A layer is a line of words:
//   rows RED WHITE*2 RED                   stripes, as high as the number behind the star says; or columns
//   fill COLOUR outline                    an outline as for icons
//   twin COLOUR outline                    … and once more, mirrored across x = 0
//   line COLOUR width outline
//   stars COLOUR radius x y x y …          five-pointed, one point up
//   star COLOUR x y radius degrees         five-pointed, and turned clockwise
//   wreath COLOUR x y radius count size    five-pointed stars on a circle
//   crescent COLOUR x y radius x y radius  the first disc without the second
//   emblem name x y scale COLOUR           a named list of layers, in which `paint` is that colour, if any
// Colours are #RRGGBB or a name from `colors`.
struct FlagRecipe {
  std::string code, tr, en;
  std::vector<std::string> layers;
};
JSON_RECORD(FlagRecipe, code, tr, en, layers)

struct FlagRecipes {
  std::map<std::string, Color> colors;
  std::map<std::string, std::vector<std::string>> emblems;
  std::vector<FlagRecipe> flags;
};
JSON_RECORD(FlagRecipes, colors, emblems, flags)

// Paints "Flags/flag_atlas" and writes "Flags/flags".
void PaintFlags(const ArtFolder& folder);
