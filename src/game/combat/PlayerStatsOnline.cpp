#include "game/combat/PlayerStatsOnline.h"

#include "common/content/Catalogues.h"
#include "engine/Program.h"

void PlayerStatsOnline::OnServerStart() {
  maxHp = Content().playerShip->maxHp;
  currentHp = maxHp.Get();
}

bool PlayerStatsOnline::IsUnderAttack() const {
  return Program::Current().clock.NetworkTime() - lastDamageTime < 10;
}
