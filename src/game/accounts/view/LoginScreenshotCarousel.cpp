#include "game/accounts/view/LoginScreenshotCarousel.h"

#include <algorithm>

#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/Routine.h"

void LoginScreenshotCarousel::AddTo(UiRect& screen) {
  std::vector<SpritePtr> pictures;
  for (std::string path; path = "Login/scene_" + std::to_string(pictures.size()), Sprites::Exists(path);) {
    pictures.push_back(Sprites::Load(path));
  }
  if (pictures.empty()) return;
  constexpr Vec2 kPicture = {352, 198};
  constexpr float kFrame = 8;
  UiImage& frame = UiKit::Img("Screenshots", screen, "win_bg", true);
  frame.rect().Put({1, 0}, {1, 0}, {-24, 48}, kPicture + Vec2{2 * kFrame, 2 * kFrame});
  UiImage& picture = UiKit::Img("Picture", frame.rect());
  picture.rect().Stretch(kFrame, kFrame, kFrame, kFrame);

  auto& carousel = frame.object().Add<LoginScreenshotCarousel>();
  const auto addArrow = [&](std::string name, std::string sign, float side) {
    UiButton& button =
        UiKit::Btn(std::move(name), frame.rect(), std::move(sign), UiKit::Variant::Normal, {}, 20);
    button.rect().Put({side, 0.5f}, {0.5f, 0.5f}, {side == 0 ? 30.0f : -30.0f, 0}, {30, 40});
    button.object().SetActive(pictures.size() > 1);
    return Ref<UiButton>(button);
  };
  carousel.leftButton = addArrow("Previous", "<", 0);
  carousel.rightButton = addArrow("Next", ">", 1);
  carousel.displayImage = picture;
  carousel.screenshots = std::move(pictures);
  carousel.autoAdvance = true;
}

void LoginScreenshotCarousel::OnStart() {
  if (leftButton) leftButton->onClick.Subscribe(*this, [this] { ShowPrevious(); });
  if (rightButton) rightButton->onClick.Subscribe(*this, [this] { ShowNext(); });
  if (displayImage) opacity_ = displayImage->color.a;
  ShowImmediate(0);
  RestartTimer();
}

void LoginScreenshotCarousel::ShowImmediate(int index) {
  if (Count() == 0 || !displayImage) return;
  current_ = std::clamp(index, 0, Count() - 1);
  displayImage->sprite = screenshots[static_cast<size_t>(current_)];
}

void LoginScreenshotCarousel::ShowFaded(int index) {
  if (index < 0 || index >= Count() || !displayImage) return;
  if (fadeDuration <= 0) return ShowImmediate(index);
  current_ = index;
  fading_.Stop();
  fading_ = Fade(screenshots[static_cast<size_t>(index)]);
}

void LoginScreenshotCarousel::Step(int by) {
  if (Count() == 0) return;
  RestartTimer();
  ShowFaded((current_ + by + Count()) % Count());
}

void LoginScreenshotCarousel::RestartTimer() {
  advancing_.Stop();
  if (autoAdvance) advancing_ = Advance();
}

Routine LoginScreenshotCarousel::Advance() {
  while (true) {
    co_await GameSeconds{std::max(autoAdvanceSeconds, 1.0f)};
    if (Count() > 0) ShowFaded((current_ + 1) % Count());
  }
}

Routine LoginScreenshotCarousel::Fade(SpritePtr next) {
  float& alpha = displayImage->color.a;
  const float speed = opacity_ * 2 / fadeDuration;
  while (alpha > 0) {
    alpha = std::max(0.0f, alpha - speed * Clock::Current().FrameStep());
    co_await NextFrame{};
  }
  displayImage->sprite = next;
  while (alpha < opacity_) {
    alpha = std::min(opacity_, alpha + speed * Clock::Current().FrameStep());
    co_await NextFrame{};
  }
}
