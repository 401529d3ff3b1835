#include "render/SpriteRenderer.h"

#include "engine/Object.h"

Rect SpriteRenderer::LocalBounds() const {
  if (!sprite) return {};
  if (!size) return sprite->Bounds();
  return Rect::FromSize(-(*size * sprite->pivot), *size);
}

Rect SpriteRenderer::Bounds() const {
  return PlacementOf(object()).Around(LocalBounds());
}

void SpriteRenderer::Draw(WorldPainter& painter) const {
  if (!sprite || isDrawingSuppressed || color.a <= 0) return;
  SpriteShape shape{mode, LocalBounds(), 1 / sprite->pixelsPerUnit, mirroredX, mirroredY};
  if (!painter.Sees(painter.toPixels.Around(shape.area))) return;
  shape.filled = filled;
  const Material look = material ? *material : Material{};
  // Waters that meet share their waves.
  if (look.kind == Material::Kind::Water) shape.onePieceFrom = PlacementOf(object()).Inverse()({});
  if (mode == SpriteMode::Tiled) shape.seen = painter.toPixels.Inverse().Around(painter.view);
  painter.corners.clear();
  AddSprite(painter.corners, *sprite, shape, color * look.tint, painter.toPixels);
  painter.list.Begin(painter.order, sprite->texture, look, {}, sprite->name, overlay);
  painter.list.AddQuads(painter.corners);
}

std::string SpriteRenderer::Describe() const {
  return sprite ? sprite->name : "no picture";
}
