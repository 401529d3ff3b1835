#include "game/economy/PlayerStealthOnline.h"

#include "engine/Clock.h"
#include "engine/Object.h"

bool PlayerStealthOnline::IsHidden(const Object& ship) {
  const auto* stealth = ship.Get<PlayerStealthOnline>();
  return stealth && stealth->invisibleActive;
}

void PlayerStealthOnline::ServerHide(double seconds) {
  const double end = Clock::Current().NetworkTime() + seconds;
  invisibleEndTime = end;
  invisibleActive = true;
  After(seconds, [this, end] {
    if (invisibleEndTime == end) ServerBreakInvisible();  // and not hidden anew
  });
}

void PlayerStealthOnline::ServerBreakInvisible() {
  invisibleActive = false;
}
