#include "common/windows/AlphaMaskRaycastFilter.h"

#include <algorithm>
#include <cmath>

bool AlphaMaskRaycastFilter::TakesPointerAt(Vec2 pixel) const {
  const auto* image = Sibling<UiImage>();
  if (!image || !image->sprite || !image->sprite->texture) return false;
  const Rect area = image->rect().Area();
  const Vec2 way = image->rect().FromScreen(pixel) - area.min;
  const Vec2 share = {way.x / area.Width(), way.y / area.Height()};
  if (!(share.x >= 0 && share.x <= 1 && share.y >= 0 && share.y <= 1)) return false;

  const Texture& texture = *image->sprite->texture;
  const Vec2 texel = image->sprite->area.min + share * image->sprite->area.Size();
  const int x = std::clamp(static_cast<int>(std::floor(texel.x)), 0, texture.width() - 1);
  const int y = std::clamp(static_cast<int>(std::floor(texel.y)), 0, texture.height() - 1);
  const auto alpha =
      texture.Pixels()
          [(static_cast<size_t>(y) * static_cast<size_t>(texture.width()) + static_cast<size_t>(x)) * 4 + 3];
  return static_cast<float>(alpha) / 255 >= alphaThreshold;
}
