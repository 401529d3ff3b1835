// What stands beside a picture, in a JSON file of the same name: "HudV2/Kit/btn.png" and
// "HudV2/Kit/btn.json". A picture without such a file is one sprite with its pivot in the middle.
#pragma once

#include <string>
#include <vector>

#include "base/Json.h"

// One sprite cut out of a picture, in pixels from its upper left corner. Asked for as "Ships/brig#12".
struct PictureCell {
  std::string name;
  int32_t x = 0, y = 0, width = 0, height = 0;
};
JSON_RECORD(PictureCell, name, x, y, width, height)

struct PictureData {
  float pixelsPerUnit = 100;
  Vec2 pivot = {0.5f, 0.5f};  // as a share of the sprite, from its lower left corner; the same for all cells
  std::vector<float> border;  // left, bottom, right, top: what stays unstretched, in pixels
  std::vector<PictureCell> cells;
};
JSON_RECORD(PictureData, pixelsPerUnit, pivot, border, cells)
