#include "game/sea/ZoomSliderStyle.h"

#include <cmath>

#include "common/windows/HudElements.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/hud/HudLayout.h"
#include "game/sea/SeaCameraController.h"
#include "render/PaintTexture.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"
#include "ui/UiSlider.h"

namespace {

constexpr float kLength = 130, kThickness = 16, kKnob = 26, kButton = 26, kGap = 7, kStep = 0.15f;
constexpr Color kWood = {0.12f, 0.08f, 0.05f, 0.9f}, kGold = {0.93f, 0.74f, 0.33f, 1},
                kDarkGold = {0.55f, 0.38f, 0.14f, 1};

// An upright bar with round ends, lighter on its left, with a golden rim.
SpritePtr Pill(int width, int height, float rim, Color fill, float shine) {
  const float radius = static_cast<float>(width) / 2;
  Sprite sprite = *Sprite::Whole(PaintTexture(width, height, [=](float x, float y) {
    const float nearest = std::clamp(y, radius, static_cast<float>(height) - radius);
    const float outside = std::hypot(x - radius, y - nearest) - radius;
    const Color shaded = fill * (1 + 2 * shine * (0.5f - x / static_cast<float>(width)));
    const Color color = rim > 0 ? Mix(shaded, kGold, Clamp01(outside + rim + 0.5f)) : shaded;
    return color.WithAlpha(color.a * Clamp01(0.5f - outside));
  }));
  sprite.border = {radius, radius, radius, radius};
  return std::make_shared<Sprite>(sprite);
}

SpritePtr Knob() {
  constexpr int kSize = 64;
  constexpr float kRadius = kSize / 2;
  return Sprite::Whole(PaintTexture(kSize, kSize, [](float x, float y) {
    const float away = std::hypot(x - kRadius, y - kRadius), edge = away - (kRadius - 1);
    const float shade = Clamp01(away / (kRadius - 1));
    const float light =
        Clamp01(1 - std::hypot(x - kRadius + kSize / 4, y - kRadius - kSize / 4) / (kSize * 0.28f));
    const Color metal = Mix(kGold * 1.15f, kDarkGold, shade * shade);
    const Color lit = {metal.r + 0.45f * light, metal.g + 0.4275f * light, metal.b + 0.36f * light, 1};
    return Mix(lit, {0.18f, 0.11f, 0.05f, 1}, Clamp01(edge + 5)).WithAlpha(Clamp01(0.5f - edge));
  }));
}

SpritePtr Disc() {
  constexpr int kSize = 64;
  constexpr float kRadius = kSize / 2, kRim = 3.5f * kSize / 26;
  return Sprite::Whole(PaintTexture(kSize, kSize, [](float x, float y) {
    const float edge = std::hypot(x - kRadius, y - kRadius) - (kRadius - 1);
    const Color color = Mix(kWood, kGold, Clamp01(kRim + edge + 0.5f));
    return color.WithAlpha(color.a * Clamp01(0.5f - edge));
  }));
}

struct Pictures {
  SpritePtr track = Pill(32, 64, 2.5f, kWood, 0.1f), fill = Pill(24, 48, 0, kGold, 0.35f), knob = Knob(),
            button = Disc();
};
const ProgramLocal<Pictures> pictures;

void Dress(const Ref<UiRect>& part, const SpritePtr& sprite, SpriteMode mode) {
  auto& image = *part->object().Get<UiImage>();
  image.sprite = sprite;
  image.mode = mode;
  image.color = {1, 1, 1, 1};
}

void AddButton(UiRect& slider, const char* name, const char* sign, float end, float direction) {
  UiRect& rect =
      UiRect::Add(slider, name)
          .Put({0.5f, end}, {0.5f, 0.5f}, {0, direction * (kButton / 2 + kGap)}, {kButton, kButton});
  auto& image = rect.object().Add<UiImage>();
  image.sprite = pictures->button;
  image.isPointerTarget = true;
  auto& button = rect.object().Add<UiButton>();
  button.target = image;
  button.colors.hovered = {1, 0.95f, 0.8f, 1};
  button.colors.pressed = {0.8f, 0.7f, 0.5f, 1};
  button.onClick.Subscribe(button, [direction] {
    if (auto* camera = SeaCameraController::Instance()) camera->NudgeZoom(direction * kStep);
  });
  UiLabel& label = HudUi::Txt("Label", rect, sign, 22, kGold);
  label.rect().Stretch(0, 0, 0, 2);
  label.style.bold = true;
  label.style.align.side = TextSide::Center;
}

}  // namespace

void ZoomSliderStyle::AddTo(UiRect& hud) {
  constexpr Vec2 kMiddle = {0.5f, 0.5f};
  UiRect& panel = UiRect::Add(hud, "ZoomSlider");
  panel.Put({1, 0}, kMiddle, {-36, 190}, {kButton, kLength + 2 * (kButton + kGap)});
  panel.object().Add<MovablePanel>("zoom_slider", "Yakınlaştırma", "Zoom");
  UiSlider& slider = UiSlider::Add(panel, "Slider");
  slider.isVertical = true;
  UiRect& rect = slider.rect().Put(kMiddle, kMiddle, {}, {kThickness, kLength});
  UiRect& background = *rect.object().Find("Background")->Get<UiRect>();
  Dress(background.Stretch(0, 0, 0, 0), pictures->track, SpriteMode::Sliced);
  background.object().Get<UiImage>()->pointerMargins = {};  // there is water beside it
  UiRect& track = *rect.object().Find("Track")->Get<UiRect>();
  track.Stretch(0, kKnob / 2, 0, kKnob / 2);
  Dress(slider.fill, pictures->fill, SpriteMode::Sliced);
  slider.fill->Stretch(4, 4 - kKnob / 2, 4, 0);
  slider.handle->Stretch();
  Dress(slider.handle, pictures->knob, SpriteMode::Simple);
  slider.handle->sizeDelta = {kKnob - kThickness, kKnob};
  slider.colors.hovered = {1, 0.95f, 0.8f, 1};
  slider.colors.pressed = {0.85f, 0.75f, 0.55f, 1};
  AddButton(rect, "ZoomIn", "+", 1, 1);
  AddButton(rect, "ZoomOut", "−", 0, -1);
  if (auto* camera = SeaCameraController::Instance()) camera->zoomSlider = slider;
}
