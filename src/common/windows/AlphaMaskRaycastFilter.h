// Lets the pointer through where the image's picture is transparent.
#pragma once

#include "ui/UiImage.h"

class AlphaMaskRaycastFilter : public Component, public FiltersPointer {
 public:
  float alphaThreshold = 0.1f;
  bool TakesPointerAt(Vec2 pixel) const override;
};
