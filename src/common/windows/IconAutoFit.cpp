#include "common/windows/IconAutoFit.h"

#include <algorithm>
#include <map>

#include "base/Numbers.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Workers.h"

namespace {

constexpr uint8_t kSolid = 128;  // from here on a pixel belongs to the icon
constexpr float kFullEnough = 0.97f;

// By source sprite, which the map keeps alive.
const ProgramLocal<std::map<SpritePtr, SpritePtr>> trimmed;

// The area without its empty edges, or the whole one when these are hardly seen.
Rect SolidPart(std::span<const uint8_t> pixels, int rowWidth, const Rect& area) {
  const int left = RoundHalfEven(area.min.x), bottom = RoundHalfEven(area.min.y);
  const int width = RoundHalfEven(area.Width()), height = RoundHalfEven(area.Height());
  int minX = width, minY = height, maxX = -1, maxY = -1;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const auto at =
          static_cast<size_t>(bottom + y) * static_cast<size_t>(rowWidth) + static_cast<size_t>(left + x);
      if (pixels[at * 4 + 3] < kSolid) continue;
      minX = std::min(minX, x);
      maxX = std::max(maxX, x);
      minY = std::min(minY, y);
      maxY = std::max(maxY, y);
    }
  }
  if (maxX < 0) return area;
  const auto share = [](int from, int to, int all) {
    return static_cast<float>(to - from + 1) / static_cast<float>(all);
  };
  if (std::max(share(minX, maxX, width), share(minY, maxY, height)) >= kFullEnough) return area;
  return Rect::FromSize({static_cast<float>(left + minX), static_cast<float>(bottom + minY)},
                        {static_cast<float>(maxX - minX + 1), static_cast<float>(maxY - minY + 1)});
}

}  // namespace

SpritePtr IconAutoFit::GetTrimmedSprite(const SpritePtr& sprite) {
  if (!sprite || !sprite->texture) return sprite;
  SpritePtr& known = (*trimmed)[sprite];
  if (known) return known;
  const auto cut = std::make_shared<Sprite>(*sprite);
  const auto trim = [cut](const Rect& solid) {
    if (solid == cut->area) return;
    cut->area = solid;
    cut->pivot = {0.5f, 0.5f};
    cut->border = {};
  };
  const TexturePtr& texture = sprite->texture;
  if (texture->IsInFile()) {
    const auto solid = Program::Current().workers.Run(
        [texture, area = sprite->area] { return SolidPart(texture->ReadFile(), texture->width(), area); });
    solid.Then([trim](const Later<Rect>& found) { trim(found.Take()); });
    return known = cut;
  }
  trim(SolidPart(texture->Pixels(), texture->width(), sprite->area));
  return known = cut->area == sprite->area ? sprite : cut;
}

void IconAutoFit::ApplyNormalized(UiImage* image, const SpritePtr& sprite) {
  if (!image) return;
  image->sprite = GetTrimmedSprite(sprite);
  image->keepsAspect = false;
  image->object().SetLocalScale({1, 1});
}
