#include "game/accounts/view/SkullAnimator.h"

#include <algorithm>

void SkullAnimator::OnCreate() {
  if (!targetImage) targetImage = Sibling<UiImage>();
}

void SkullAnimator::StartAnimation() {
  StopAnimation();
  if (!frames.empty() && object().IsActive()) Play();
}

Routine SkullAnimator::Play() {
  const int last = static_cast<int>(frames.size()) - 1;
  for (int index = 0, step = 1; index <= last; index += step) {
    if (const SpritePtr& frame = frames[static_cast<size_t>(index)]; frame && targetImage)
      targetImage->sprite = frame;
    co_await GameSeconds{1 / std::max(fps, 1.0f)};
    if (animMode == AnimationMode::Loop && index == last) index = -1;
    if (animMode == AnimationMode::PingPong)
      step = last == 0 ? 0 : index == last ? -1 : index == 0 ? 1 : step;
  }
}
