#include "common/windows/HudBarFill.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Object.h"

void HudBarFill::Init(float width, UiImage* gloss) {
  gloss_ = gloss;
  fullWidth_ = width;
  shown_ = -1;
  if (auto* image = Sibling<UiImage>()) {
    image->mode = SpriteMode::Sliced;
    image->rect().pivot = {0, 0.5f};
  }
  Apply();
}

void HudBarFill::Apply() {
  auto* image = Sibling<UiImage>();
  if (!image || fullWidth_ <= 0) return;
  const float target = Clamp01(image->filled);
  shown_ = shown_ < 0 ? target : shown_ + (target - shown_) * Approach(12, Clock::Current().UnscaledStep());
  if (std::abs(shown_ - target) < 0.001f) shown_ = target;
  const float height = image->rect().Size().y;
  image->rect().SetSize({std::max(height, fullWidth_ * shown_), height});
  const bool isSeen = shown_ > 0.002f;
  image->SetEnabled(isSeen);
  if (gloss_) gloss_->SetEnabled(isSeen);
}
