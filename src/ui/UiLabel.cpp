#include "ui/UiLabel.h"

#include <cmath>

#include "base/Text.h"

template <class Answer, class Make>
const Answer& UiLabel::Keep(Kept<Answer>& kept, Vec2 box, Make make) const {
  if (kept.box != box || kept.text != text || kept.style != style) {
    kept.answer = make();
    kept.box = box;
    kept.text = text;
    kept.style = style;
  }
  return kept.answer;
}

Vec2 UiLabel::PreferredSize() const {
  return Keep(preferred_, {}, [this] { return MeasureText(text, style); });
}

float UiLabel::PreferredHeight(float width) const {
  return Keep(wrapped_, {width, 0}, [&] { return MeasureText(text, style, width); }).y;
}

const TextLayout& UiLabel::LayoutIn(Vec2 size) const {
  return Keep(layout_, size, [&] { return LayOutText(text, style, size); });
}

const TextLayout& UiLabel::Layout() const {
  return LayoutIn(rect().Size());
}

Rect UiLabel::DrawnArea() const {
  const Vec2 corner = rect().Area().min;
  const Rect ink = Layout().Ink();
  return {ink.min + corner, ink.max + corner};
}

UiSizeWish UiLabel::SizeWish(int axis) const {
  if (axis == 0) return {.preferred = PreferredSize().x};
  return {.preferred = style.wraps ? PreferredHeight(rect().Size().x) : PreferredSize().y};
}

Rect UiLabel::Extent(const Rect& area) const {
  const TextLayout& layout = LayoutIn(area.Size());
  Rect extent = area;
  for (const TextLayout::Line& line : layout.lines) {
    extent = extent.Including(area.min + Vec2{line.left, line.bottom})
                 .Including(area.min + Vec2{line.right, line.top});
  }
  // Accents, outlines and shadows reach out of their lines.
  return extent.Grown(layout.textSize / 2);
}

void UiLabel::Draw(const UiPainter& painter) const {
  if (text.empty()) return;
  const TextLayout& layout = LayoutIn(painter.area.Size());
  Placement place = painter.at.toPixels;
  place.origin = place(painter.area.min);
  const bool isUpright = place.right.y == 0;
  const TextPaint paint{color, lowerColor, outlineWidth, outline, shadowOffset, shadow, isUpright};
  DrawText(painter.list, painter.order, layout, paint, place, painter.tint, painter.at.clip, text);
}

std::string UiLabel::Describe() const {
  return '"' + OneLine(text) + '"';
}
