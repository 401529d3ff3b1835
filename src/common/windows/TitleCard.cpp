#include "common/windows/TitleCard.h"

#include <cmath>

#include "common/windows/HudElements.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "ui/UiLabel.h"

TitleCard TitleCard::Build(UiRect& canvas) {
  const auto put = [](UiRect& rect, Vec2 position, Vec2 size) {
    rect.Put({0.5f, 0.5f}, {0.5f, 0.5f}, position, size);
  };
  HudUi::Img("Background", canvas, {}, {0.015f, 0.04f, 0.09f, 1}, false, true).rect().Stretch();
  UiImage& glow = HudUi::Img("Glow", canvas, "Combat/soft_circle", {0.12f, 0.38f, 0.62f, 0.35f});
  put(glow.rect(), {0, 10}, {1500, 1000});

  UiLabel& title = HudUi::Txt("Title", canvas, "CORVANE", 58, {1, 0.95f, 0.78f, 1},
                              {TextSide::Center, TextHeight::Middle});
  put(title.rect(), {0, 190}, {900, 80});
  title.lowerColor = Color{0.9f, 0.66f, 0.26f, 1};
  title.style.bold = true;
  title.style.characterSpacing = 14;

  UiImage& compass = HudUi::Img("Compass", canvas, "compass", {});
  compass.keepsAspect = true;
  put(compass.rect(), {0, 30}, {170, 170});
  return {.glow = glow, .compass = compass.rect()};
}

void TitleCard::Turn() const {
  const double time = Clock::Current().RealTime();
  compass->object().SetLocalRotation(static_cast<float>(std::fmod(-25 * time, 360)));
}
