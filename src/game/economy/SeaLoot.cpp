/*
 * Searches the water around a piece of loot at a steady beat and offers the captains found, sorted
 * by distance, to the subclass through OnCaptainsNear. A subclass that accepts one calls Take,
 * which ends the search and removes the object later.
 */
#include "game/economy/SeaLoot.h"

#include <algorithm>

#include "common/maps/MapContents.h"
#include "common/maps/MapLocationOnline.h"
#include "engine/Object.h"
#include "game/combat/PlayerStatsOnline.h"

void SeaLoot::OnServerStart() {
  constexpr double kInterval = 0.1;
  Every(kInterval, kInterval, [this] { LookForCaptains(); });
}

void SeaLoot::LookForCaptains() {
  const auto* location = Sibling<MapLocationOnline>();
  if (isTaken || !location) return;
  std::vector<Object*> captains;
  for (const MapLocationOnline* ship : MapContents::CaptainsNear(location->mapNumber, location->mapLayer,
                                                                 object().position().Flat(), Reach())) {
    const auto* captain = ship->Sibling<PlayerStatsOnline>();
    // Staff who watch somebody leave no trace beside him.
    if (captain && !captain->isDead && !ship->seesHiddenShips) captains.push_back(&ship->object());
  }
  if (captains.empty()) return;
  std::ranges::stable_sort(captains, {}, [this](const Object* captain) {
    return Distance(captain->position().Flat(), object().position().Flat());
  });
  OnCaptainsNear(captains);
}

void SeaLoot::Take(double secondsToGo) {
  // Set at once and not with the removal, because the timer keeps running meanwhile and would
  // offer the loot again.
  isTaken = true;
  After(secondsToGo, [this] { object().Destroy(); });
}
