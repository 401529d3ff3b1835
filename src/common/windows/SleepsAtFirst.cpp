#include "common/windows/SleepsAtFirst.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Input.h"
#include "ui/UiCanvas.h"

void SleepsAtFirst::Begin(Object& shown) {
  auto& sleeper = shown.GetOrAdd<SleepsAtFirst>();
  sleeper.shownAt_ = sleeper.touchedAt_ = Clock::Current().UnscaledTime();
  sleeper.SetAwake(false);
}

void SleepsAtFirst::OnFrame() {
  constexpr double kRests = 1.5;  // who steers by taps gives the next one earlier
  constexpr double kLongest = 5;  // who still presses means the button
  const double now = Clock::Current().UnscaledTime();
  if (IsTouched()) touchedAt_ = now;
  if (now > std::min(touchedAt_ + kRests, shownAt_ + kLongest)) SetAwake(true);
}

bool SleepsAtFirst::IsTouched() const {
  const Input& input = Input::Current();
  const Rect area = Sibling<UiRect>()->ScreenArea();
  const bool isMouseDown = input.IsButtonHeld(0) || input.IsButtonHeld(1);
  return (isMouseDown && area.Contains(input.mouse)) ||
         std::ranges::any_of(input.fingers,
                             [&area](const Finger& finger) { return area.Contains(finger.at); });
}

void SleepsAtFirst::SetAwake(bool isAwake) {
  UiFade& fade = object().GetOrAdd<UiFade>();
  fade.acceptsInput = fade.blocksPointer = isAwake;
  SetEnabled(!isAwake);
}
