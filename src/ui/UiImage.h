// A picture, or a plain colour without one, over the element's rectangle.
#pragma once

#include "render/SpriteShape.h"
#include "ui/UiGraphic.h"
#include "ui/UiLayout.h"

class UiImage : public UiGraphic, public HasSizeWish {
 public:
  SpritePtr sprite;
  SpriteMode mode = SpriteMode::Simple;
  bool keepsAspect = false;  // of a simple picture, centred
  bool isHollow = false;     // sliced, without the centre
  float filled = 1;          // the part that is seen, from the left
  // Above 1 the borders of a sliced picture, and the tiles of a tiled one, are smaller.
  float borderDivisor = 1;

  UiSizeWish SizeWish(int axis) const override;
  void Draw(const UiPainter& painter) const override;
  std::string Describe() const override;
};
