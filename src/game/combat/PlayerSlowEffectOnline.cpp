#include "game/combat/PlayerSlowEffectOnline.h"

#include <algorithm>

#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "net/Network.h"

void PlayerSlowEffectOnline::ServerApplySlow(float slowMultiplier, float duration) {
  if (!ServerGuard()) return;
  CancelTimer(end_);
  slowEndTime = Clock::Current().NetworkTime() + duration;
  isSlowed = true;
  if (auto* movement = Sibling<ShipMovement>())
    movement->slowEffectMultiplier = std::clamp(slowMultiplier, 0.1f, 1.0f);
  end_ = After(duration, [this] { ServerClearSlow(); });
}

void PlayerSlowEffectOnline::ServerClearSlow() {
  if (!ServerGuard()) return;
  CancelTimer(end_);
  isSlowed = false;
  slowEndTime = 0;
  if (auto* movement = Sibling<ShipMovement>()) movement->slowEffectMultiplier = 1.0f;
}
