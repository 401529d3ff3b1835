#include "game/economy/PlayerStealthOnline.h"

#include "common/maps/MapLocationOnline.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "net/Network.h"

bool PlayerStealthOnline::IsHidden(const Object& ship) {
  const auto* stealth = ship.Get<PlayerStealthOnline>();
  return stealth && stealth->invisibleActive;
}

void PlayerStealthOnline::ServerHide(double seconds) {
  const double end = Clock::Current().NetworkTime() + seconds;
  invisibleEndTime = end;
  Hide(true);
  After(seconds, [this, end] {
    if (invisibleEndTime == end) ServerBreakInvisible();  // and not hidden anew
  });
}

void PlayerStealthOnline::ServerBreakInvisible() {
  if (invisibleActive) Hide(false);
}

// At once: others see the ship before the shot that gives it away.
void PlayerStealthOnline::Hide(bool isHidden) {
  invisibleActive = isHidden;
  if (auto* location = Sibling<MapLocationOnline>()) location->isSeenByOwnerOnly = isHidden;
  Network::Current().RebuildObservers(identity());
}
