#include "common/windows/IconAutoFit.h"

#include <algorithm>
#include <map>

#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/ProgramLocal.h"

namespace {

constexpr uint8_t kSolid = 128;  // from here on a pixel belongs to the icon
constexpr float kFullEnough = 0.97f;

// By source sprite, which the map keeps alive.
const ProgramLocal<std::map<SpritePtr, SpritePtr>> trimmed;

SpritePtr Trim(const SpritePtr& sprite) {
  const Texture& texture = *sprite->texture;
  const int left = RoundHalfEven(sprite->area.min.x), bottom = RoundHalfEven(sprite->area.min.y);
  const int width = RoundHalfEven(sprite->area.Width()), height = RoundHalfEven(sprite->area.Height());
  if (width < 1 || height < 1) return sprite;
  const std::span<const uint8_t> pixels = texture.Pixels();
  int minX = width, minY = height, maxX = -1, maxY = -1;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const auto at = static_cast<size_t>(bottom + y) * static_cast<size_t>(texture.width()) +
                      static_cast<size_t>(left + x);
      if (pixels[at * 4 + 3] < kSolid) continue;
      minX = std::min(minX, x);
      maxX = std::max(maxX, x);
      minY = std::min(minY, y);
      maxY = std::max(maxY, y);
    }
  }
  if (maxX < 0) return sprite;
  const auto share = [](int from, int to, int all) {
    return static_cast<float>(to - from + 1) / static_cast<float>(all);
  };
  if (std::max(share(minX, maxX, width), share(minY, maxY, height)) >= kFullEnough) return sprite;
  auto cut = std::make_shared<Sprite>(*sprite);
  cut->area = Rect::FromSize({static_cast<float>(left + minX), static_cast<float>(bottom + minY)},
                             {static_cast<float>(maxX - minX + 1), static_cast<float>(maxY - minY + 1)});
  cut->pivot = {0.5f, 0.5f};
  cut->border = {};
  return cut;
}

}  // namespace

SpritePtr IconAutoFit::GetTrimmedSprite(const SpritePtr& sprite) {
  if (!sprite || !sprite->texture) return sprite;
  SpritePtr& known = (*trimmed)[sprite];
  if (known) return known;
  try {
    known = Trim(sprite);
  } catch (const std::exception& error) {
    LogWarning("[IconAutoFit] '{}' cannot be read and stays untrimmed: {}", sprite->name, error.what());
    known = sprite;
  }
  return known;
}

void IconAutoFit::ApplyNormalized(UiImage* image, const SpritePtr& sprite) {
  if (!image) return;
  image->sprite = GetTrimmedSprite(sprite);
  image->keepsAspect = false;
  image->object().SetLocalScale({1, 1});
}
