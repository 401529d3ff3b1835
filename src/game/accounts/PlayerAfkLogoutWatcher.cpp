#include "game/accounts/PlayerAfkLogoutWatcher.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "game/combat/PlayerCombatOnline.h"

Event<>& PlayerAfkLogoutWatcher::IdleTooLong() {
  static const ProgramLocal<Event<>> idleTooLong;
  return *idleTooLong;
}

bool PlayerAfkLogoutWatcher::HasRealInput() {
  const Input& input = Input::Current();
  if (input.IsAnythingHeld() || input.wheel != 0) return true;
  if (!countMouseMovementAsActivity) return false;
  if (!std::exchange(mouseTrackingReady_, true)) {
    lastMousePosition_ = input.mouse;
    return false;
  }
  // A table that shakes is no hand on the mouse.
  if ((input.mouse - lastMousePosition_).SquaredLength() <= 4) return false;
  lastMousePosition_ = input.mouse;
  return true;
}

void PlayerAfkLogoutWatcher::OnFrame() {
  if (!IsOwner() || !Program::Current().showsInterface) return;
  const auto* combat = Sibling<PlayerCombatOnline>();
  if (HasRealInput() || (combat && combat->autoAttacking)) {
    idleTimer_ = 0;
    return;
  }
  const float step = Clock::Current().UnscaledStep();
  idleTimer_ += step;
  if (idleTimer_ < afkSeconds) return;
  retryTimer_ -= step;
  if (retryTimer_ > 0) return;
  retryTimer_ = std::max(retryIntervalSeconds, 1.0f);
  IdleTooLong().Raise();
}
