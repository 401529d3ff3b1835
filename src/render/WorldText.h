// A text in the world: names over ships, damage that rises from them. Sizes are units of the world.
#pragma once

#include <string>

#include "render/Drawable.h"
#include "render/text/TextLayout.h"

class WorldText : public Drawable {
 public:
  std::string text;
  TextStyle style{.size = 0.5f, .wraps = false, .align = {.side = TextSide::Center}};
  TextPaint paint;
  // Around the object's place. Without wrapping a text may be larger.
  Vec2 box;

  // Around the text as it stands now, before the object's scale.
  Rect LocalBounds() const;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;
  std::string Describe() const override { return '"' + text + '"'; }

 private:
  const TextLayout& Layout() const;

  // The layout is made when somebody asks, and again when what it was made from has changed.
  mutable TextLayout layout_;
  mutable std::string laidOutText_;
  mutable TextStyle laidOutStyle_;
  mutable Vec2 laidOutBox_;
};
