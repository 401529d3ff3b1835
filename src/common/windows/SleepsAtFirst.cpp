#include "common/windows/SleepsAtFirst.h"

#include <algorithm>

#include "common/windows/KitWindow.h"
#include "common/windows/MobileControls.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "ui/UiCanvas.h"

void SleepsAtFirst::Begin(Object& shown) {
  auto& sleeper = shown.GetOrAdd<SleepsAtFirst>();
  sleeper.shownAt_ = sleeper.touchedAt_ = Clock::Current().UnscaledTime();
  sleeper.letsThrough_ = true;
  sleeper.SetAwake(false);
}

void SleepsAtFirst::BeginOverWreck(Object& shown) {
  Begin(shown);
  auto& sleeper = *shown.Get<SleepsAtFirst>();
  sleeper.letsThrough_ = false;
  sleeper.SetAwake(false);
}

void SleepsAtFirst::OnFrame() {
  constexpr double kRests = 1.5;  // who steers by taps gives the next one earlier
  const double longest = MobileControls::Enabled() ? 5 : 2.5;  // who still presses means the button
  const double now = Clock::Current().UnscaledTime();
  if (letsThrough_ && IsTouched()) touchedAt_ = now;
  SetAwake(now > std::min(touchedAt_ + kRests, shownAt_ + longest));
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
  fade.acceptsInput = isAwake;
  fade.blocksPointer = isAwake || !letsThrough_ || KitWindow::OpenCount() > 0;
  SetEnabled(!isAwake);
}
