#include <array>
#include <cmath>

#include "render/SpriteShape.h"
#include "render/text/TagReader.h"

namespace {

std::array<DrawVertex, 4> Quad(const Placement& place, const Rect& at, const Rect& texture, Color upper,
                               Color lower) {
  return {DrawVertex{place(at.min), texture.min, lower},
          DrawVertex{place({at.max.x, at.min.y}), {texture.max.x, texture.min.y}, lower},
          DrawVertex{place(at.max), texture.max, upper},
          DrawVertex{place({at.min.x, at.max.y}), {texture.min.x, texture.max.y}, upper}};
}

void DrawBars(DrawList& list, const DrawOrder& order, const TextLayout& layout, const TextPaint& paint,
              const Placement& toPixels, Color tint, const std::optional<Rect>& clip, bool isBehind) {
  std::vector<DrawVertex> corners;
  for (const TextLayout::Bar& bar : layout.bars) {
    if (bar.isBehind == isBehind)
      AddPlain(corners, bar.area, (bar.hasTextColor ? paint.color : bar.color) * tint, toPixels);
  }
  if (corners.empty()) return;
  list.Begin(order, nullptr, {}, clip);
  list.AddQuads(corners);
}

struct Letters {
  DrawList& list;
  const DrawOrder& order;
  const TextLayout& layout;
  const TextPaint& paint;
  const Placement& toPixels;
  const std::optional<Rect>& clip;

  // `color` gives each character its upper and lower one.
  template <class ColorOf>
  void Draw(const Material& material, std::string_view label, const ColorOf& color) const {
    const Texture* page = nullptr;
    Placement place = toPixels;
    uint32_t line = UINT32_MAX;
    for (const TextLayout::Character& character : layout.characters) {
      if (character.glyph->IsBlank() || character.code == kZeroWidthSpace) continue;
      if (paint.standsOnPixels && std::exchange(line, character.line) != character.line) {
        const float height = toPixels(character.pen).y;
        place.origin.y = toPixels.origin.y + std::round(height) - height;
      }
      const GlyphPicture& picture = character.glyph->Picture();
      if (std::exchange(page, picture.texture.get()) != picture.texture.get())
        list.Begin(order, picture.texture, material, clip, label);
      const Rect at = {character.pen + picture.place.min * character.size,
                       character.pen + picture.place.max * character.size};
      const auto [upper, lower] = color(character);
      list.AddQuads(Quad(place, at, picture.area, upper, lower));
    }
  }
};

}  // namespace

void DrawText(DrawList& list, const DrawOrder& order, const TextLayout& layout, const TextPaint& paint,
              const Placement& toPixels, Color tint, const std::optional<Rect>& clip,
              std::string_view label) {
  DrawBars(list, order, layout, paint, toPixels, tint, clip, true);
  Material material;
  material.kind = Material::Kind::Text;
  const float em = std::max(layout.textSize, 0.01f);
  material.outlineWidth = paint.outlineWidth / em;
  material.outline = paint.outline;
  // Distances make thin strokes thinner than the painted letters are.
  material.weight = 0.007f;
  material.shadowOffset = paint.shadowOffset / em;
  material.shadow = paint.shadow;

  const Letters letters = {list, order, layout, paint, toPixels, clip};
  if (paint.outlineWidth > 0) {
    // All outlines first: none covers the letter beside it.
    const Color strength = Color{1, 1, 1, paint.color.a} * tint;
    letters.Draw(material, {}, [&](const TextLayout::Character&) { return std::pair(strength, strength); });
    material.outlineWidth = 0;
    material.shadow.a = 0;
  }
  letters.Draw(material, label, [&](const TextLayout::Character& character) {
    if (!character.color) return std::pair(paint.color * tint, paint.lowerColor.value_or(paint.color) * tint);
    const Color own = character.color->WithAlpha(character.color->a * paint.color.a) * tint;
    return std::pair(own, own);
  });
  DrawBars(list, order, layout, paint, toPixels, tint, clip, false);
}
