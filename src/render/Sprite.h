// A part of a texture with a size in the world, a pivot, and borders that stay unstretched.
//
//   SpritePtr button = Sprites::Load("HudV2/Kit/btn");       // build/art/HudV2/Kit/btn.png
//   SpritePtr heading = Sprites::Load("Ships/skin_1#d3");    // one cell of a sheet
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Vector.h"
#include "render/Texture.h"

// In pixels of the texture.
struct SpriteBorder {
  float left = 0, bottom = 0, right = 0, top = 0;
  bool IsNone() const { return left <= 0 && bottom <= 0 && right <= 0 && top <= 0; }
};

struct Sprite {
  std::string name;  // the path it was loaded by
  TexturePtr texture;
  Rect area;  // in pixels from the texture's lower left corner
  Vec2 pivot = {0.5f, 0.5f};
  float pixelsPerUnit = 100;
  SpriteBorder border;

  static std::shared_ptr<const Sprite> Whole(TexturePtr texture, float pixelsPerUnit = 100,
                                             Vec2 pivot = {0.5f, 0.5f});

  // In units, around the pivot.
  Vec2 Size() const { return area.Size() / pixelsPerUnit; }
  Rect Bounds() const { return Rect::FromSize(-(Size() * pivot), Size()); }
  // As shares of the texture.
  Rect TextureArea() const { return {area.min * texture->PixelSize(), area.max * texture->PixelSize()}; }
};

using SpritePtr = std::shared_ptr<const Sprite>;

// The painted pictures, each loaded once per program: the same path gives the same object.
class Sprites {
 public:
  // Null when there is no such picture; the first time is logged, and the next call looks again.
  static SpritePtr Load(std::string_view path);
  // For what must be seen in any case: a plain grey square instead of a missing picture.
  static SpritePtr LoadOrStandIn(std::string_view path);
  // Without a word in the log, for pictures that need not be there.
  static bool Exists(std::string_view path);
  // A picture that is none of the program's own, under a path of its own: from now on Load knows it.
  static void Put(std::string_view path, TexturePtr texture);
  // All cells of a sheet, in their order.
  static std::vector<SpritePtr> LoadCells(std::string_view path);
};
