#include "common/windows/SleepsAtFirst.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Input.h"
#include "ui/UiCanvas.h"

void SleepsAtFirst::Begin(Object& shown) {
  auto& sleeper = shown.GetOrAdd<SleepsAtFirst>();
  sleeper.shownAt_ = Clock::Current().UnscaledTime();
  sleeper.SetAwake(false);
}

void SleepsAtFirst::OnFrame() {
  constexpr double kSleeps = 0.6;
  // A press that began in its sleep does nothing either.
  if (Clock::Current().UnscaledTime() > shownAt_ + kSleeps && !IsTouched()) SetAwake(true);
}

bool SleepsAtFirst::IsTouched() const {
  const Input& input = Input::Current();
  const Rect area = Sibling<UiRect>()->ScreenArea();
  return ((input.IsButtonHeld(0) || input.IsButtonHeld(1)) && area.Contains(input.mouse)) ||
         std::ranges::any_of(input.fingers,
                             [&area](const Finger& finger) { return area.Contains(finger.at); });
}

void SleepsAtFirst::SetAwake(bool isAwake) {
  object().GetOrAdd<UiFade>().acceptsInput = isAwake;
  SetEnabled(!isAwake);
}
