/*
 * Draws a row of points as a strip of quads, one for each stretch, with width and colour mixed
 * from start to end. The points are placed in pixels, divided back into units to find the sides,
 * and scaled to pixels again. Neighbouring quads share an edge, so bends leave no gap.
 */
#include "render/LineRenderer.h"

#include <algorithm>

#include "engine/Object.h"
#include "engine/ProgramLocal.h"

namespace {

// Fades out at both sides, or lines would look like stairs.
struct SoftLine {
  TexturePtr texture;
  SoftLine() {
    constexpr int kHeight = 16;
    std::vector<uint8_t> pixels(kHeight * 4, 255);
    // Only the alpha of the first and the last texel goes to 0; the rest stays opaque white.
    pixels[3] = pixels[kHeight * 4 - 1] = 0;
    texture = std::make_shared<Texture>(1, kHeight, std::move(pixels));
  }
};
const ProgramLocal<SoftLine> softLine;

// Half the width, to the left of the way from one point over another to the next. Sharp bends are cut short.
Vec2 ToTheSide(Vec2 before, Vec2 at, Vec2 after) {
  const Vec2 in = (at - before).Normalized(), out = (after - at).Normalized();
  const Vec2 along = (in + out).Normalized();
  const Vec2 side = {-along.y, along.x};
  // An open line has no way into its first point, so there the way out gives the direction.
  const Vec2 way = in.SquaredLength() > 0 ? in : out;
  // At a right-angled bend the product is about 0.71, which lengthens the half width from 0.5 to
  // 0.71 and keeps the line equally wide. The floor of 0.4 limits it to 1.25.
  return side * (0.5f / std::max(Dot(side, Vec2{-way.y, way.x}), 0.4f));
}

}  // namespace

Rect LineRenderer::Bounds() const {
  if (points.empty()) return {};
  Rect bounds = {points[0], points[0]};
  for (const Vec2 point : points) bounds = bounds.Including(point);
  bounds = bounds.Grown(std::max(startWidth, endWidth) / 2);
  return isInWorld ? bounds : PlacementOf(object()).Around(bounds);
}

void LineRenderer::Draw(WorldPainter& painter) const {
  const size_t count = points.size();
  if (count < 2) return;
  // Sides are measured in units, so that only a line on the ground is flattened.
  const Vec2 scale = painter.PixelsPerUnit(), units = {1 / scale.x, 1 / scale.y};
  const auto point = [&](size_t index) {
    const Vec2 at = points[index % count];
    return (isInWorld ? painter.WorldToPixels(at) : painter.toPixels(at)) * units;
  };
  // The number of stretches: four points make three, or four when closed. The last edge of a
  // closed line is then number 4, which the modulo in point leads back to point 0.
  const size_t last = isClosed ? count : count - 1;
  const auto edge = [&](size_t index) {
    const float share = static_cast<float>(index) / static_cast<float>(last);
    const Vec2 before = index > 0 ? point(index - 1) : point(isClosed ? count - 1 : 0);
    const Vec2 after = index < last || isClosed ? point(index + 1) : point(index);
    const Vec2 side = ToTheSide(before, point(index), after) * (startWidth + (endWidth - startWidth) * share);
    const Color color = Mix(startColor, endColor, share);
    return std::pair(DrawVertex{(point(index) - side) * scale, {share, 0}, color},
                     DrawVertex{(point(index) + side) * scale, {share, 1}, color});
  };
  painter.corners.clear();
  auto [right, left] = edge(0);
  Rect area = {right.at, right.at};
  for (size_t i = 1; i <= last; ++i) {
    const auto [nextRight, nextLeft] = edge(i);
    for (const DrawVertex& corner : {right, nextRight, nextLeft, left}) {
      painter.corners.push_back(corner);
      area = area.Including(corner.at);
    }
    right = nextRight;
    left = nextLeft;
  }
  // Tested before Begin, so an unseen line leaves no empty item in the list.
  if (!painter.Sees(area)) return;
  painter.list.Begin(painter.order, texture ? texture : softLine->texture, material, {}, object().name());
  painter.list.AddQuads(painter.corners);
}
