#include "game/combat/PlayerStatsOnline.h"

#include "game/content/Catalogues.h"

void PlayerStatsOnline::OnServerStart() {
  maxHp = Content().playerShip->maxHp;
  currentHp = maxHp.Get();
}
