/*
 * Hides a ship from others and brings it back into sight. ServerHide first notes where strangers
 * and confidants may believe the ship to be, then silences its weapons, and Hide sets the synced
 * state and has the observers rebuilt. ServerWhereabouts answers from those notes or from the live
 * position, depending on who asks and who hid the ship.
 */
#include "game/economy/PlayerStealthOnline.h"

#include "base/Format.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "net/Network.h"

bool PlayerStealthOnline::IsHidden(const Object& ship) {
  const auto* stealth = ship.Get<PlayerStealthOnline>();
  return stealth && stealth->invisibleActive;
}

std::string PlayerStealthOnline::Sighting::MapCode() const {
  return Format("{0}/{1}", mapNumber, mapLayer);
}

PlayerStealthOnline::Sighting PlayerStealthOnline::ServerWhereabouts(const Object& ship, Asker asker) {
  const auto* stealth = ship.Get<PlayerStealthOnline>();
  if (stealth && stealth->invisibleActive) {
    if (asker == Asker::Stranger) return stealth->forStrangers_;
    if (stealth->hiddenBy_ == By::Staff) return stealth->forConfidants_;
  }
  const auto* location = ship.Get<MapLocationOnline>();
  const Vec2 place = ship.position().Flat();
  return location ? Sighting{location->mapNumber, location->mapLayer, place} : Sighting{.place = place};
}

void PlayerStealthOnline::ServerHide(double seconds, By whom) {
  // Both notes are taken before the state changes. If the ship is hidden already, strangers keep
  // their old sighting, so hiding it anew doesn't tell them its present place.
  forStrangers_ = ServerWhereabouts(object(), Asker::Stranger);
  forConfidants_ = ServerWhereabouts(object(), Asker::Confidant);
  hiddenBy_ = whom;
  // The next shot would give the ship away.
  if (auto* guns = Sibling<PlayerCombatOnline>()) guns->ServerForceStopAttack();
  if (auto* harpoons = Sibling<PlayerHarpoonOnline>()) harpoons->StopHarpoonServer();
  const double end = Clock::Current().NetworkTime() + seconds;
  invisibleEndTime = end;
  Hide(true);
  After(seconds, [this, end] {
    // Each hiding starts a timer of its own. Hidden at 100 for 60 seconds and again at 130 for 60,
    // the first timer finds 190 instead of its 160 and does nothing.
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
