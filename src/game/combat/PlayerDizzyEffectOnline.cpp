#include "game/combat/PlayerDizzyEffectOnline.h"

#include "common/maps/HarborZone.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "game/combat/PlayerCombatOnline.h"
#include "net/Network.h"

void PlayerDizzyEffectOnline::ServerApplyDizzy(float duration) {
  if (!ServerGuard() || duration <= 0) return;
  CancelTimer(moves_);
  CancelTimer(end_);
  isDizzy = true;
  if (auto* combat = Sibling<PlayerCombatOnline>()) combat->ServerForceStopAttack();
  moves_ = Every(randomMoveInterval, randomMoveInterval, [this] { SailAnywhere(); });
  end_ = After(duration, [this] { Recover(); });
}

void PlayerDizzyEffectOnline::SailAnywhere() {
  const auto* location = Sibling<MapLocationOnline>();
  const MapGridLayout* grid = MapGridLayout::Instance();
  auto* movement = Sibling<ShipMovement>();
  if (!location || !grid || !movement) return;
  Vec2 place = grid->RandomPlace(location->mapNumber, location->mapLayer);
  // Not into the harbour: whoever comes there has given up his duel, and perhaps a million.
  constexpr float kNear = 3 * HarborZone::Radius;
  const Vec2 here = object().position().Flat();
  if (const auto harbor = HarborZone::TryGetPoint(); harbor && Distance(here, *harbor) < kNear)
    place = here + (here - *harbor) * 3;
  movement->MoveToWorldServer(place);
}

void PlayerDizzyEffectOnline::Recover() {
  CancelTimer(moves_);
  isDizzy = false;
  if (auto* movement = Sibling<ShipMovement>()) movement->StopNow();
}
