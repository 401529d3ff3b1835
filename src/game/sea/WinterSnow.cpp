#include "game/sea/WinterSnow.h"

#include <cmath>
#include <random>

#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/events/WinterEvent.h"
#include "game/platform/DisplaySettings.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "render/PaintTexture.h"

namespace {

constexpr int kSnowOrder = 5000;  // before everything
constexpr int kFlakes = 320;

// Ways and sizes as shares of the view's height.
struct Flake {
  float start;        // in seconds, when it began to fall
  float life, size;   // in seconds
  float across;       // of the view's width
  float fall, drift;  // a second
};

std::vector<Flake> MakeFlakes() {
  std::minstd_rand chance(7);
  const auto between = [&](float least, float most) {
    return std::uniform_real_distribution(least, most)(chance);
  };
  std::vector<Flake> flakes(kFlakes);
  for (Flake& one : flakes)
    one = {between(0, 12),       between(9, 12),          between(0.003f, 0.008f),
           between(-0.1f, 1.1f), between(0.088f, 0.121f), between(-0.0165f, 0.0165f)};
  return flakes;
}

}  // namespace

void WinterSnow::Start(Program& program) {
  if (!program.showsInterface) return;
  program.scene.AddLasting<WinterSnow>("[WinterSnow]").sortingOrder = kSnowOrder;
}

void WinterSnow::OnCreate() {
  constexpr int kSize = 16;
  flake_ = Sprite::Whole(PaintTexture(kSize, kSize, [](float x, float y) {
    const float inside = 1 - std::hypot(x - kSize / 2, y - kSize / 2) / (kSize / 2);
    return Color{1, 1, 1, Clamp01(inside * 1.6f)};
  }));
}

void WinterSnow::OnFrame() {
  const double now = Clock::Current().UnscaledTime();
  if (now < nextCheck_) return;
  nextCheck_ = now + 1;
  isFalling_ = DisplaySettings::ShowsSnow() && WinterEvent::IsActive() && SeaWaterStyle::HasSea();
}

void WinterSnow::Draw(WorldPainter& painter) const {
  if (!isFalling_) return;
  static const std::vector<Flake> flakes = MakeFlakes();
  const float height = painter.view.Height(), width = painter.view.Width();
  const double now = Clock::Current().GameTime();
  const Rect texture = flake_->TextureArea();
  painter.corners.clear();
  for (const Flake& one : flakes) {
    const auto age = static_cast<float>(std::fmod(now + one.start, one.life));
    const float share = age / one.life;
    const float sway = 0.02f * std::sin(age * 0.9f + one.start * 5);
    const Vec2 at = painter.view.min + Vec2{one.across * width + (one.drift * age + sway) * height,
                                            (1.08f - one.fall * age) * height};
    const float half = one.size * height / 2;
    const Color color = {1, 1, 1, 0.85f * Clamp01(share * 10) * Clamp01((1 - share) / 0.15f)};
    painter.corners.insert(painter.corners.end(),
                           {{at + Vec2{-half, -half}, texture.min, color},
                            {at + Vec2{half, -half}, {texture.max.x, texture.min.y}, color},
                            {at + Vec2{half, half}, texture.max, color},
                            {at + Vec2{-half, half}, {texture.min.x, texture.max.y}, color}});
  }
  painter.list.Begin(painter.order, flake_->texture, {}, {}, "snow");
  painter.list.AddQuads(painter.corners);
}
