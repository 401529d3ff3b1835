#include "ui/UiImage.h"

#include <algorithm>

#include "base/Format.h"

namespace {

Rect WithAspect(const Rect& area, Vec2 picture) {
  if (picture.x <= 0 || picture.y <= 0) return area;
  const float scale = std::min(area.Width() / picture.x, area.Height() / picture.y);
  return Rect::FromCenter(area.Center(), picture * scale);
}

}  // namespace

// A picture wants its own size, but a stretched one takes what it gets.
UiSizeWish UiImage::SizeWish(int axis) const {
  if (!sprite || mode == SpriteMode::Sliced || mode == SpriteMode::Tiled) return {};
  const Vec2 size = sprite->Size() * 100;
  return {.preferred = axis == 0 ? size.x : size.y};
}

void UiImage::Draw(const UiPainter& painter) const {
  const Color tint = color * painter.tint;
  const Placement& place = painter.at.toPixels;
  if (!sprite) {
    const Vec2 share = {mode == SpriteMode::Filled ? filled : 1, 1};
    if (share.x <= 0) return;
    AddPlain(painter.corners, Rect::FromSize(painter.area.min, painter.area.Size() * share), tint, place);
    painter.list.Begin(painter.order, nullptr, {}, painter.at.clip, object().name());
    painter.list.AddQuads(painter.corners);
    return;
  }
  SpriteShape shape;
  shape.mode = mode;
  shape.area = mode == SpriteMode::Simple && keepsAspect ? WithAspect(painter.area, sprite->area.Size())
                                                         : painter.area;
  shape.pixelSize = 100 / sprite->pixelsPerUnit / borderDivisor;
  shape.hollow = isHollow;
  shape.filled = filled;
  AddSprite(painter.corners, *sprite, shape, tint, place);
  painter.list.Begin(painter.order, sprite->texture, {}, painter.at.clip, sprite->name);
  painter.list.AddQuads(painter.corners);
}

std::string UiImage::Describe() const {
  std::string text = sprite ? sprite->name : "plain";
  if (mode == SpriteMode::Filled) text += Format(" {0:0.##}", filled);
  return text;
}
