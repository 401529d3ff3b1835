#include "game/combat/PlayerFreezeEffectOnline.h"

#include "common/maps/ShipMovement.h"
#include "net/Network.h"

void PlayerFreezeEffectOnline::ServerApplyFreeze(float duration) {
  if (!ServerGuard() || duration <= 0) return;
  CancelTimer(end_);
  isFrozen = true;
  if (auto* movement = Sibling<ShipMovement>()) movement->StopNow();
  end_ = After(duration, [this] { isFrozen = false; });
}
