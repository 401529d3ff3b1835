// A sprite in the world, at its object's place.
#pragma once

#include <optional>

#include "render/Drawable.h"
#include "render/SpriteShape.h"

class SpriteRenderer : public Drawable {
 public:
  SpritePtr sprite;
  Color color;
  bool mirroredX = false, mirroredY = false;
  SpriteMode mode = SpriteMode::Simple;
  // In units, before the object's scale. None: the sprite's own.
  std::optional<Vec2> size;
  float filled = 1;
  MaterialPtr material;  // none: as it is painted
  TexturePtr overlay;    // what a Water material lays over it
  // Another picture stands in for this one. All else about the sprite stays readable.
  bool isDrawingSuppressed = false;

  explicit SpriteRenderer(SpritePtr shown = nullptr, int order = 0) : sprite(std::move(shown)) {
    sortingOrder = order;
  }

  // Around the object's own origin, before its scale.
  Rect LocalBounds() const;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;
  std::string Describe() const override;
};
