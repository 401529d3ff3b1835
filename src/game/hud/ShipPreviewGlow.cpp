#include "game/hud/ShipPreviewGlow.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "engine/Clock.h"

void ShipPreviewGlow::OnCreate() {
  isPointerTarget = false;
  picture_ = Sprites::Load("ShipFx/EmberAdditive");
}

void ShipPreviewGlow::Draw(const UiPainter& painter) const {
  if (!picture_) return;
  const float strength = std::clamp(light.strength, 1.0f, 3.0f);
  const Color glow = light.color.a > 0 ? light.color : Color{1, 0.8f, 0.3f, 1};
  const Color pale = Mix(glow, {1, 1, 1, 1}, 0.45f);
  if (isBehind) {
    Draw(painter,
         {2.6f * strength,
          {1.4f, 1.9f},
          {0.65f * strength, 0.82f * strength},
          pale.WithAlpha(0.2f * strength),
          glow.WithAlpha(0.17f * strength),
          0.5f},
         1);
  } else {
    Draw(painter,
         {2.4f,
          {1.1f, 1.5f},
          {0.8f, 1.05f},
          {1, 0.97f, 0.85f, 0.12f * strength},
          pale.WithAlpha(0.09f * strength),
          0.45f},
         2);
    Draw(painter,
         {16 * strength,
          {1, 1.8f},
          {0.025f, 0.05f},
          pale.WithAlpha(1),
          glow.WithAlpha(1),
          0.2f,
          {0.8f, 0.45f},
          {0.08f, 0.19f}},
         3);
    if (light.accent.a > 0)
      Draw(painter,
           {4.5f,
            {2.4f, 3.4f},
            {0.06f, 0.1f},
            light.accent.WithAlpha(1),
            Mix(light.accent, {1, 1, 1, 1}, 0.4f).WithAlpha(1),
            0.2f,
            {},
            {0.02f, 0.05f},
            0.56f},
           4);
  }
  if (painter.corners.empty()) return;
  painter.list.Begin(painter.order, picture_->texture, {.kind = Material::Kind::Brighten}, painter.at.clip,
                     object().name());
  painter.list.AddQuads(painter.corners);
}

// As many as live at the same time have a place each; whoever goes is followed by another there.
void ShipPreviewGlow::Draw(const UiPainter& painter, const Layer& layer, int32_t seed) const {
  constexpr float kTurn = 2 * std::numbers::pi_v<float>, kFlat = 0.5f;
  const double now = Clock::Current().UnscaledTime();
  const float ship = size * std::min(painter.area.Width(), painter.area.Height());
  const auto between = [](const auto& range, float share) { return std::lerp(range[0], range[1], share); };
  const auto places = static_cast<int32_t>(layer.perSecond * (layer.life[0] + layer.life[1]) / 2 + 0.5f);
  const Rect texture = picture_->TextureArea();
  for (int32_t place = 0; place < places; ++place) {
    const float life = between(layer.life, FixedChance(place, seed, 0));
    const double lives = now / life + place / static_cast<double>(places);
    const auto number = (static_cast<int32_t>(lives) & 0xFFFF) * 64 + place;
    const auto share = static_cast<float>(lives - std::floor(lives));
    const auto chance = [&](int32_t part) { return FixedChance(number, seed, part); };
    const float brightness = share < layer.peak ? share / layer.peak : (1 - share) / (1 - layer.peak);
    const float angle = kTurn * chance(1) + share * life * 0.9f;
    const Vec2 away = Vec2{(chance(2) - 0.5f) * layer.box.x, (chance(3) - 0.5f) * layer.box.y} +
                      Vec2{std::cos(angle), std::sin(angle) * kFlat} * layer.orbit +
                      Vec2{0, std::lerp(layer.rise.x, layer.rise.y, chance(4)) * share * life};
    const Color shade = Mix(layer.color, layer.other, chance(5)) * painter.tint;
    const Rect area = Rect::FromCenter(painter.area.Center() + away * ship,
                                       Vec2{1, 1} * (between(layer.size, chance(6)) * ship));
    const Placement& toPixels = painter.at.toPixels;
    const Color lit = shade.WithAlpha(shade.a * brightness);
    painter.corners.insert(painter.corners.end(),
                           {{toPixels(area.min), texture.min, lit},
                            {toPixels({area.max.x, area.min.y}), {texture.max.x, texture.min.y}, lit},
                            {toPixels(area.max), texture.max, lit},
                            {toPixels({area.min.x, area.max.y}), {texture.min.x, texture.max.y}, lit}});
  }
}
