#include "game/economy/view/CoinShine.h"

#include <cmath>

#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "ui/UiCanvas.h"

void CoinShine::OnCreate() {
  constexpr float kHeight = 2.2f;  // of the button: it leans
  object().Add<UiMask>();
  UiImage& bar = UiKit::Img("Shine", *Sibling<UiRect>());
  bar.color = {1, 1, 0.92f, 0.38f};
  bar.rect().Put({0, 0.5f}, {0.5f, 0.5f}, {}, {18, Sibling<UiRect>()->sizeDelta.y * kHeight});
  bar.object().SetLocalRotation(-22);
  bar.object().SetActive(false);
  bar_ = bar.rect();
}

void CoinShine::OnEnable() {
  first_ = Clock::Current().UnscaledTime() + 0.6;
}

void CoinShine::OnFrame() {
  constexpr double kPeriod = 3.5, kTakes = 0.65;
  constexpr float kMargin = 30;  // from outside to outside
  const double since = Clock::Current().UnscaledTime() - first_;
  const double way = std::fmod(since, kPeriod) / kTakes;
  const bool isSeen = since >= 0 && way <= 1;
  bar_->object().SetActive(isSeen);
  if (isSeen)
    bar_->anchoredPosition.x =
        static_cast<float>(way) * (Sibling<UiRect>()->Size().x + 2 * kMargin) - kMargin;
}
