#include "game/combat/PlayerAmmoInventoryOnline.h"

#include "common/content/Catalogues.h"

void PlayerAmmoInventoryOnline::OnServerStart() {
  for (const auto& [ammoId, amount] : Content().playerShip->startingAmmo) {
    ammoAmounts.Set(ammoId, amount);
    if (selectedAmmoId->empty()) selectedAmmoId = ammoId;
  }
}
