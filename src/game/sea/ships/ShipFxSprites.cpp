#include "game/sea/ships/ShipFxSprites.h"

#include <algorithm>
#include <cmath>

#include "engine/ProgramLocal.h"
#include "render/PaintTexture.h"

namespace {

constexpr int kRingSize = 256;
constexpr int kBarWidth = 96, kBarHeight = 32;
constexpr float kBarRadius = kBarHeight / 2;

// `paint` gives the colour at a distance from the edge, negative inside, and a share of the height.
template <class Paint>
SpritePtr MakePill(const char* name, Paint paint) {
  TexturePtr texture = PaintTexture(kBarWidth, kBarHeight, [&](float x, float y) {
    const Vec2 fromAxis = {x - std::clamp(x, kBarRadius, kBarWidth - kBarRadius), y - kBarRadius};
    const float edge = fromAxis.Length() - kBarRadius;
    const Color color = paint(edge, y / kBarHeight);
    return color.WithAlpha(color.a * Clamp01(0.5f - edge));
  });
  Sprite sprite = *Sprite::Whole(std::move(texture));
  sprite.name = name;
  sprite.border = {kBarRadius, kBarRadius, kBarRadius, kBarRadius};
  return std::make_shared<Sprite>(std::move(sprite));
}

Color FrameColor(float edge, float height) {
  constexpr Color kRim = {0.02f, 0.03f, 0.05f, 0.95f}, kGlass = {0.03f, 0.05f, 0.09f, 0.85f};
  if (edge > -1.3f) return kRim;
  const Color brass = Mix({0.5f, 0.34f, 0.13f, 1}, {1, 0.86f, 0.5f, 1}, SmoothStep(0, 1, height));
  if (edge > -3.4f) return Mix(brass, kRim, Clamp01(Clamp01(edge + 2.3f) * 0.6f));
  return Mix(kGlass, brass, Clamp01(Clamp01(edge + 4.4f) * 0.5f));
}

// Lighter towards the top, with a gleam near it.
Color FillColor(float, float height) {
  const float gleam = Clamp01(1 - 7 * std::fabs(height - 0.76f));
  const float grey = Clamp01(0.55f + 0.5f * SmoothStep(0, 1, height) + 0.5f * gleam);
  return {grey, grey, grey, 1};
}

// How far outside its marks a place is, in shares of the picture's width.
float OutsideSight(Vec2 at) {
  constexpr float kRadius = 0.42f, kHalfWidth = 0.022f, kGap = 0.13f, kTip = 0.31f, kEnd = 0.48f;
  const float along = std::max(std::fabs(at.x), std::fabs(at.y)),
              across = std::min(std::fabs(at.x), std::fabs(at.y));
  const float arc = std::max(std::fabs(at.Length() - kRadius) - kHalfWidth, kGap - across);
  const float arrow = std::max((across - (along - kTip) * 0.45f) * 0.91f, along - kEnd);
  return std::min(arc, arrow);
}

struct Pictures {
  SpritePtr ring, sight, plus, frame = MakePill("bar frame", FrameColor),
                               fill = MakePill("bar fill", FillColor);
  Pictures() {
    TexturePtr texture = PaintTexture(kRingSize, kRingSize, [](float x, float y) {
      const float radius = Vec2{x / kRingSize - 0.5f, y / kRingSize - 0.5f}.Length();
      return Color{1, 1, 1, 0.9f * Clamp01(1.5f - std::fabs(radius - 0.455f) / 0.016f)};
    });
    Sprite sprite = *Sprite::Whole(std::move(texture), kRingSize);
    sprite.name = "ring";
    ring = std::make_shared<Sprite>(std::move(sprite));

    Sprite marks = *Sprite::Whole(
        PaintTexture(
            kRingSize, kRingSize,
            [](float x, float y) {
              constexpr float kRim = 2.5f;  // pixels
              const float edge = OutsideSight({x / kRingSize - 0.5f, y / kRingSize - 0.5f}) * kRingSize;
              const float light = Clamp01(0.5f - edge);
              return Color{light, light, light, Clamp01(kRim - edge) * (0.6f + 0.4f * light)};
            }),
        kRingSize);
    marks.name = "sight";
    sight = std::make_shared<Sprite>(std::move(marks));

    constexpr int kPlusSize = 48;
    Sprite cross = *Sprite::Whole(
        PaintTexture(kPlusSize, kPlusSize,
                     [](float x, float y) {
                       const Vec2 at = {std::fabs(x / kPlusSize - 0.5f), std::fabs(y / kPlusSize - 0.5f)};
                       const float beam = std::max(at.x, at.y) - 0.42f, side = std::min(at.x, at.y) - 0.14f;
                       const float edge = std::max(beam, side) * kPlusSize;
                       const float light = Clamp01(-edge / 2 - 0.6f);  // a dark rim
                       return Color{light, light, light, Clamp01(0.5f - edge)};
                     }),
        kPlusSize);
    cross.name = "plus";
    plus = std::make_shared<Sprite>(std::move(cross));
  }
};
const ProgramLocal<Pictures> pictures;

}  // namespace

SpritePtr ShipFxSprites::RingOuter() {
  return pictures->ring;
}
SpritePtr ShipFxSprites::Sight() {
  return pictures->sight;
}
SpritePtr ShipFxSprites::Plus() {
  return pictures->plus;
}
SpritePtr ShipFxSprites::BarFrame() {
  return pictures->frame;
}
SpritePtr ShipFxSprites::BarFill() {
  return pictures->fill;
}
