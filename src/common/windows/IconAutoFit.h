// Trims the transparent margin of icons, so that icons with more or less of it fill their slots alike.
#pragma once

#include "ui/UiImage.h"

struct IconAutoFit {
  static void ApplyNormalized(UiImage* image, const SpritePtr& sprite);
  // The same sprite when there is little to trim. Each is looked at once.
  static SpritePtr GetTrimmedSprite(const SpritePtr& sprite);
};
