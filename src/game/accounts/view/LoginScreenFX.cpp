#include "game/accounts/view/LoginScreenFX.h"

#include <cmath>

#include "common/windows/HudElements.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Object.h"

namespace {

// The logo's pictures stand on sheets of five by five.
constexpr int kColumns = 5, kRows = 5, kFrames = 90;
constexpr float kFrameWidth = 400, kFrameHeight = 345, kFramesPerSecond = 30;

UiFade* FadeOf(const Ref<UiRect>& rect) {
  return rect ? &rect->object().GetOrAdd<UiFade>() : nullptr;
}

}  // namespace

void LoginScreenFX::LoadLogoFrames() {
  SpritePtr sheet;
  for (int i = 0; i < kFrames; ++i) {
    const int cell = i % (kColumns * kRows);
    if (cell == 0)
      sheet = Sprites::Load("LoginLogoAnim/logo_sheet_" + std::to_string(i / (kColumns * kRows)));
    if (!sheet) return logoFrames_.clear();
    const Vec2 corner = {static_cast<float>(cell % kColumns) * kFrameWidth,
                         sheet->area.Size().y - static_cast<float>(cell / kColumns + 1) * kFrameHeight};
    auto frame = std::make_shared<Sprite>(*sheet);
    frame->area = Rect::FromSize(corner, {kFrameWidth, kFrameHeight});
    if (cell == 0) ReadAhead(frame);
    logoFrames_.push_back(std::move(frame));
  }
}

// A picture is read from its file when it is first drawn, and the logo must not vanish meanwhile. So each
// sheet is in view from the start: one pixel, too pale to be seen.
void LoginScreenFX::ReadAhead(const SpritePtr& frame) {
  UiImage& image = HudUi::Img("ReadAhead", *logo, {}, {1, 1, 1, 0.0015f});
  image.sprite = frame;
  image.rect().sizeDelta = {1, 1};
}

void LoginScreenFX::OnStart() {
  start_ = Clock::Current().UnscaledTime();
  if (panel) panelAt_ = panel->anchoredPosition;
  if (!logo) return;
  logoAt_ = logo->anchoredPosition;
  if (logo->object().Get<UiImage>()) LoadLogoFrames();
}

void LoginScreenFX::OnFrame() {
  const auto time = static_cast<float>(Clock::Current().UnscaledTime() - start_);
  if (UiFade* fade = FadeOf(panel)) {
    fade->alpha = UiKit::EaseOut((time - 0.15f) / 0.8f);
    panel->anchoredPosition = panelAt_ - Vec2{0, 40 * (1 - fade->alpha)};
  }
  if (UiFade* fade = FadeOf(logo)) {
    fade->alpha = UiKit::EaseOut(time / 0.9f);
    const float scale = 0.9f + 0.1f * fade->alpha;
    logo->object().SetLocalScale({scale, scale});
    logo->anchoredPosition = logoAt_ + Vec2{0, 6 * std::sin(1.1f * time)};
    if (!logoFrames_.empty()) {
      logo->object().Get<UiImage>()->sprite =
          logoFrames_[static_cast<size_t>(time * kFramesPerSecond) % kFrames];
    }
  }
  if (background) {
    const float scale = 1.02f + 0.02f * std::sin(0.12f * time);
    background->object().SetLocalScale({scale, scale});
  }
}
