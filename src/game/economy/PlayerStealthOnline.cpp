#include "game/economy/PlayerStealthOnline.h"

#include "engine/Clock.h"
#include "engine/Object.h"

bool PlayerStealthOnline::IsHidden(const Object& ship) {
  const auto* stealth = ship.Get<PlayerStealthOnline>();
  return stealth && stealth->invisibleActive;
}

void PlayerStealthOnline::ServerHide(double seconds) {
  invisibleEndTime = Clock::Current().NetworkTime() + seconds;
  invisibleActive = true;
  After(seconds, [this] {
    if (Clock::Current().NetworkTime() >= invisibleEndTime) ServerBreakInvisible();
  });
}

void PlayerStealthOnline::ServerBreakInvisible() {
  invisibleActive = false;
}
