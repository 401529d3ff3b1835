#include "render/SpriteShape.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// Mirroring turns the whole area around, so that borders and tiles change sides with the picture.
Rect Mirrored(Rect part, const SpriteShape& shape) {
  const Vec2 both = shape.area.min + shape.area.max;
  if (shape.mirroredX) part = {{both.x - part.max.x, part.min.y}, {both.x - part.min.x, part.max.y}};
  if (shape.mirroredY) part = {{part.min.x, both.y - part.max.y}, {part.max.x, both.y - part.min.y}};
  return part;
}

class Corners {
 public:
  Corners(std::vector<DrawVertex>& corners, const SpriteShape& shape, Color color, const Placement& placement)
      : corners_(corners), shape_(shape), color_(color), placement_(placement) {}

  void Add(Rect area, Rect texture) {
    if (area.Width() <= 0 || area.Height() <= 0) return;
    area = Mirrored(area, shape_);
    if (shape_.mirroredX) std::swap(texture.min.x, texture.max.x);
    if (shape_.mirroredY) std::swap(texture.min.y, texture.max.y);
    corners_.push_back({placement_(area.min), texture.min, color_});
    corners_.push_back({placement_({area.max.x, area.min.y}), {texture.max.x, texture.min.y}, color_});
    corners_.push_back({placement_(area.max), texture.max, color_});
    corners_.push_back({placement_({area.min.x, area.max.y}), {texture.min.x, texture.max.y}, color_});
  }

 private:
  std::vector<DrawVertex>& corners_;
  const SpriteShape& shape_;
  Color color_;
  const Placement& placement_;
};

// The four lines that cut an axis into border, centre and border.
std::array<float, 4> Cuts(float from, float to, float first, float last) {
  const float room = to - from, needed = first + last;
  const float shrink = needed > room && needed > 0 ? std::max(room, 0.0f) / needed : 1;
  return {from, from + first * shrink, to - last * shrink, to};
}

void AddSliced(Corners& corners, const Sprite& sprite, const SpriteShape& shape) {
  const SpriteBorder& border = sprite.border;
  const Rect texture = sprite.TextureArea();
  const Vec2 share = sprite.texture->PixelSize();
  const float size = shape.pixelSize;
  const auto x = Cuts(shape.area.min.x, shape.area.max.x, border.left * size, border.right * size);
  const auto y = Cuts(shape.area.min.y, shape.area.max.y, border.bottom * size, border.top * size);
  const auto u = Cuts(texture.min.x, texture.max.x, border.left * share.x, border.right * share.x);
  const auto v = Cuts(texture.min.y, texture.max.y, border.bottom * share.y, border.top * share.y);
  for (size_t row = 0; row < 3; ++row) {
    for (size_t column = 0; column < 3; ++column) {
      if (shape.hollow && row == 1 && column == 1) continue;
      corners.Add({{x[column], y[row]}, {x[column + 1], y[row + 1]}},
                  {{u[column], v[row]}, {u[column + 1], v[row + 1]}});
    }
  }
}

void AddTiled(Corners& corners, const Sprite& sprite, const SpriteShape& shape) {
  const Vec2 tile = sprite.area.Size() * shape.pixelSize;
  if (tile.x <= 0 || tile.y <= 0) return;
  const Rect texture = sprite.TextureArea();
  if (shape.onePieceFrom) {
    const Vec2 tiles = {1 / tile.x, 1 / tile.y};
    return corners.Add(shape.area, {(shape.area.min - *shape.onePieceFrom) * tiles,
                                    (shape.area.max - *shape.onePieceFrom) * tiles});
  }
  const Rect seen = shape.area.Intersection(Mirrored(shape.seen, shape));
  const Vec2 start = shape.area.min;
  const auto firstColumn = static_cast<int>((seen.min.x - start.x) / tile.x);
  const auto firstRow = static_cast<int>((seen.min.y - start.y) / tile.y);
  for (int row = firstRow; start.y + static_cast<float>(row) * tile.y < seen.max.y; ++row) {
    for (int column = firstColumn; start.x + static_cast<float>(column) * tile.x < seen.max.x; ++column) {
      const Vec2 corner = start + tile * Vec2{static_cast<float>(column), static_cast<float>(row)};
      const Rect area = Rect::FromSize(corner, tile).Intersection(shape.area);
      corners.Add(area,
                  Rect::FromSize(texture.min, texture.Size() * (area.Size() * Vec2{1 / tile.x, 1 / tile.y})));
    }
  }
}

}  // namespace

void AddSprite(std::vector<DrawVertex>& corners, const Sprite& sprite, const SpriteShape& shape, Color color,
               const Placement& placement) {
  Corners made(corners, shape, color, placement);
  if (shape.mode == SpriteMode::Sliced && !sprite.border.IsNone()) return AddSliced(made, sprite, shape);
  if (shape.mode == SpriteMode::Tiled) return AddTiled(made, sprite, shape);
  const Vec2 part = {shape.mode == SpriteMode::Filled ? std::clamp(shape.filled, 0.0f, 1.0f) : 1, 1};
  const Rect texture = sprite.TextureArea();
  made.Add(Rect::FromSize(shape.area.min, shape.area.Size() * part),
           Rect::FromSize(texture.min, texture.Size() * part));
}

void AddPlain(std::vector<DrawVertex>& corners, const Rect& area, Color color, const Placement& toPixels) {
  if (toPixels.right.y != 0 || toPixels.up.x != 0) {
    for (const Vec2 corner :
         {area.min, Vec2{area.max.x, area.min.y}, area.max, Vec2{area.min.x, area.max.y}}) {
      corners.push_back({toPixels(corner), {}, color});
    }
    return;
  }
  const Rect exact = toPixels.Around(area);
  const Vec2 min = {std::round(exact.min.x), std::round(exact.min.y)};
  const Vec2 max = {std::max(std::round(exact.max.x), min.x + 1),
                    std::max(std::round(exact.max.y), min.y + 1)};
  for (const Vec2 corner : {min, Vec2{max.x, min.y}, max, Vec2{min.x, max.y}})
    corners.push_back({corner, {}, color});
}
