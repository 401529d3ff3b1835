// Draws the fill amount of a bar's image as an eased width, so that its rounded ends stay whole.
#pragma once

#include "ui/UiImage.h"

class HudBarFill : public Component {
 public:
  // Draws at once. The gloss, if any, is seen while the fill is.
  void Init(float width, UiImage* gloss = nullptr);
  // One step towards the image's fill amount.
  void Apply();

  void OnAfterFrame() override { Apply(); }

 private:
  Ref<UiImage> gloss_;
  float fullWidth_ = 0;
  float shown_ = -1;  // nothing yet
};
