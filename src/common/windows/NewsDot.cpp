#include "common/windows/NewsDot.h"

#include "common/windows/HudElements.h"
#include "engine/Clock.h"
#include "ui/UiImage.h"

void NewsDot::AddTo(UiRect& element, std::function<bool()> isNeeded) {
  UiImage& dot = HudUi::Img("News", element, "Combat/pip", {0.95f, 0.15f, 0.1f, 1});
  dot.rect().Put({1, 1}, {0.5f, 0.5f}, {-8, -8}, {12, 12});
  dot.SetEnabled(false);
  dot.object().Add<NewsDot>().isNeeded_ = std::move(isNeeded);
}

void NewsDot::OnFrame() {
  constexpr double kInterval = 0.25;
  const double now = Clock::Current().UnscaledTime();
  if (now < nextLook_) return;
  nextLook_ = now + kInterval;
  Sibling<UiImage>()->SetEnabled(IsNeeded());
}
