#include "render/WorldText.h"

#include "engine/Object.h"

const TextLayout& WorldText::Layout() const {
  if (laidOutText_ != text || laidOutStyle_ != style || laidOutBox_ != box) {
    layout_ = LayOutText(text, style, box);
    laidOutText_ = text;
    laidOutStyle_ = style;
    laidOutBox_ = box;
  }
  return layout_;
}

Rect WorldText::LocalBounds() const {
  const Rect ink = Layout().Ink();
  return {ink.min - box * 0.5f, ink.max - box * 0.5f};
}

Rect WorldText::Bounds() const {
  return PlacementOf(object()).Around(LocalBounds());
}

void WorldText::Draw(WorldPainter& painter) const {
  if (text.empty() || paint.color.a <= 0 || !painter.Sees(painter.toPixels.Around(LocalBounds()))) return;
  DrawText(painter.list, painter.order, Layout(), paint, painter.toPixels * Placement{-box * 0.5f}, {}, {},
           text);
}
