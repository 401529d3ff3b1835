#include "common/windows/SleepsAtFirst.h"

#include "engine/Clock.h"
#include "ui/Interface.h"

void SleepsAtFirst::Begin(Object& shown) {
  auto& sleeper = shown.GetOrAdd<SleepsAtFirst>();
  sleeper.shownAt_ = Clock::Current().UnscaledTime();
  sleeper.SetAwake(false);
}

void SleepsAtFirst::OnFrame() {
  constexpr double kSleeps = 0.6;
  Interface::Current().ForgetPresses(object());  // they do nothing either when they end later
  if (Clock::Current().UnscaledTime() > shownAt_ + kSleeps) SetAwake(true);
}

void SleepsAtFirst::SetAwake(bool isAwake) {
  object().GetOrAdd<UiFade>().acceptsInput = isAwake;
  SetEnabled(!isAwake);
}
