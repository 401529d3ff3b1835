#include "game/loadtest/demo/DemoCursor.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "render/PaintTexture.h"
#include "ui/UiCanvas.h"
#include "ui/UiImage.h"

namespace {

constexpr int kAboveAll = 32767;
constexpr Color kRingColor = {1, 0.85f, 0.45f, 0};

// ---- Pictures

SpritePtr PaintRing() {
  constexpr int kSize = 128;
  return Sprite::Whole(PaintTexture(kSize, kSize, [](float x, float y) {
    const float radius = Distance({x, y}, {kSize / 2, kSize / 2}) / (kSize / 2);
    return Color{1, 1, 1, Clamp01(1 - std::abs(radius - 0.85f) / 0.12f)};
  }));
}

// Below 0 inside.
float DistanceToOutline(Vec2 point, std::span<const Vec2> corners) {
  float nearest = 1e9f;
  bool isInside = false;
  Vec2 from = corners.back();
  for (const Vec2 to : corners) {
    const Vec2 side = to - from;
    const float along = Clamp01(Dot(point - from, side) / side.SquaredLength());
    nearest = std::min(nearest, Distance(point, from + side * along));
    const bool isCrossed =
        (from.y > point.y) != (to.y > point.y) && point.x < from.x + side.x * (point.y - from.y) / side.y;
    isInside ^= isCrossed;
    from = to;
  }
  return isInside ? -nearest : nearest;
}

// Pale gold with a dark rim and a shadow. Its tip is the upper left corner.
SpritePtr PaintArrow() {
  constexpr int kWidth = 72, kHeight = 100;
  constexpr std::array<Vec2, 7> kCorners = {
      {{4, 4}, {4, 80}, {22, 64}, {34, 92}, {46, 86}, {34, 59}, {58, 58}}};  // y from above
  return Sprite::Whole(PaintTexture(kWidth, kHeight, [&](float x, float y) {
    const Vec2 point = {x, kHeight - y};
    const float away = DistanceToOutline(point, kCorners);
    const Color shadow = {0, 0, 0, DistanceToOutline(point - Vec2{3, 4}, kCorners) < 0 ? 0.35f : 0};
    if (away >= 0.5f) return shadow;
    const float down = point.y / kHeight;
    const Color gold = {1 - 0.14f * down, 0.93f - 0.31f * down, 0.66f - 0.44f * down, 1};
    return Mix(shadow, away < -3.2f ? gold : Color{0.16f, 0.09f, 0.03f, 1}, Clamp01(0.5f - away));
  }));
}

// ---- Movement

float Ease(float share) {
  return share < 0.5f ? 4 * share * share * share : 1 - std::pow(2 - 2 * share, 3.0f) / 2;
}

Vec2 Between(Vec2 from, Vec2 to, float share) {
  return from + (to - from) * share;
}

float Share(double since, double seconds) {
  const double passed = Clock::Current().GameTime() - since;
  return seconds > 0 ? Clamp01(static_cast<float>(passed / seconds)) : 1;
}

}  // namespace

void DemoCursor::OnCreate() {
  Object& layer = scene().Add("[DemoCursor]");
  UiRect& rect = layer.Add<UiRect>();
  UiCanvas& canvas = layer.Add<UiCanvas>();
  canvas.order = kAboveAll;
  canvas.scaling = UiCanvas::Scaling::Constant;
  canvas.followsPlayer = false;
  const auto add = [&rect](const char* name, SpritePtr sprite, Vec2 pivot) -> UiImage& {
    auto& image = UiRect::Add(rect, name).object().Add<UiImage>();
    image.sprite = std::move(sprite);
    image.isPointerTarget = false;
    image.rect().Put({0, 0}, pivot, {}, {});
    return image;
  };
  ring_ = add("Ripple", PaintRing(), {0.5f, 0.5f});
  ring_->color = kRingColor;
  arrow_ = add("Cursor", PaintArrow(), {0, 1});
  scene().KeepAcrossScenes(layer);

  // After the window, which has read the real ones.
  Program::Current().devices.Subscribe(*this, [this] {
    Input& input = Input::Current();
    hand_.screenSize = input.screenSize;
    hand_.isTyping = input.isTyping;
    hand_.mouse = place;
    input = hand_;
    hand_.EndFrame();
  });
}

void DemoCursor::OnAfterFrame() {
  const float height = Input::Current().screenSize.y * 40 / 1080;
  arrow_->rect().sizeDelta = {0.72f * height, height};
  arrow_->rect().anchoredPosition = place;
}

Routine DemoCursor::MoveTo(Vec2 to, double seconds) {
  const double start = Clock::Current().GameTime();
  const Vec2 from = place, way = to - from;
  const Vec2 side = Vec2{-way.y, way.x}.Normalized() * std::min(0.12f * way.Length(), 80.0f);
  const Vec2 bend = from + way / 2 + side;
  while (Share(start, seconds) < 1) {
    const float share = Ease(Share(start, seconds));
    place = Between(Between(from, bend, share), Between(bend, to, share), share);
    co_await NextFrame{};
  }
  place = to;
  co_await NextFrame{};
}

Routine DemoCursor::MoveTo(const Object* element, double seconds) {
  constexpr Vec2 kTip = {-4, 4};  // of the arrow, which covers less then
  if (element) co_await MoveTo(element->Get<UiRect>()->ScreenArea().Center() + kTip, seconds);
}

Routine DemoCursor::Wiggle(double seconds) {
  const double start = Clock::Current().GameTime();
  const Vec2 middle = place;
  while (Share(start, seconds) < 1) {
    const auto passed = static_cast<float>(Clock::Current().GameTime() - start);
    place = middle + Vec2{5 * std::sin(1.3f * passed), 3 * std::sin(0.9f * passed)};
    co_await NextFrame{};
  }
}

Routine DemoCursor::Ripple() {
  constexpr double kSeconds = 0.35;
  const double start = Clock::Current().GameTime();
  const float most = Input::Current().screenSize.y * 70 / 1440;
  ring_->rect().anchoredPosition = place;
  for (float share = 0; share < 1; share = Share(start, kSeconds)) {
    const float size = (0.2f + 0.8f * share) * most;
    ring_->rect().sizeDelta = {size, size};
    ring_->color.a = (1 - share) * 0.9f;
    const float pressed = share < 0.34f ? 0.88f : 1;
    arrow_->object().SetLocalScale({pressed, pressed});
    co_await NextFrame{};
  }
  ring_->color = kRingColor;
}

Routine DemoCursor::Click(int button) {
  Ripple();
  hand_.PressButton(button);
  co_await GameSeconds{0.09};
  hand_.ReleaseButton(button);
  co_await NextFrame{};
}

Routine DemoCursor::DragTo(const Object* element, double seconds) {
  if (!element) co_return;
  const Vec2 from = place, to = element->Get<UiRect>()->ScreenArea().Center();
  Ripple();
  hand_.PressButton(0);
  const double start = Clock::Current().GameTime();
  for (float share = 0; share < 1; share = Share(start, seconds)) {
    place = Between(from, to, Ease(share));
    co_await NextFrame{};
  }
  place = to;
  co_await NextFrame{};
  Ripple();
  hand_.ReleaseButton(0);
  co_await NextFrame{};
}
