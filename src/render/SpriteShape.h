// How a sprite covers an area: stretched, with unstretched borders, repeated, or only its left part. The
// world and the interface make their corners here.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "render/DrawList.h"
#include "render/Placement.h"
#include "render/Sprite.h"

enum class SpriteMode : uint8_t { Simple, Sliced, Tiled, Filled };

struct SpriteShape {
  SpriteMode mode = SpriteMode::Simple;
  Rect area;
  // The size of one pixel of the picture, for borders and tiles.
  float pixelSize = 1;
  bool mirroredX = false, mirroredY = false;
  bool hollow = false;  // sliced, without the centre
  float filled = 1;     // from the left, 0 to 1
  // Tiled: one quad for all, for materials that repeat the texture by themselves. The tiles then begin at
  // this point.
  std::optional<Vec2> onePieceFrom;
  // Tiles outside it may be left out.
  Rect seen = {{-1e9f, -1e9f}, {1e9f, 1e9f}};
};

// Appends four corners for each quad.
void AddSprite(std::vector<DrawVertex>& corners, const Sprite& sprite, const SpriteShape& shape, Color color,
               const Placement& placement = {});

// A rectangle of one colour. An upright one covers whole pixels, at least one each way: a thin line never
// vanishes.
void AddPlain(std::vector<DrawVertex>& corners, const Rect& area, Color color, const Placement& toPixels);
