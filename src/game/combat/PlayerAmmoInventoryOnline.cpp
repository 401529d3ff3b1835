#include "game/combat/PlayerAmmoInventoryOnline.h"

#include "common/content/Catalogues.h"
#include "common/saving/SavedStock.h"

void PlayerAmmoInventoryOnline::OnServerStart() {
  for (const auto& [ammoId, amount] : Content().playerShip->startingAmmo) {
    ammoAmounts.Set(ammoId, amount);
    if (selectedAmmoId->empty()) selectedAmmoId = ammoId;
  }
}

void PlayerAmmoInventoryOnline::Load(int32_t accountId) {
  SavedStock::Load(accountId, "Ammo_", Content().ammunition, ammoAmounts);
  SavedStock::LoadChoice(accountId, "SelectedAmmo", selectedAmmoId);
}

void PlayerAmmoInventoryOnline::Save(int32_t accountId) {
  SavedStock::Save(accountId, "Ammo_", Content().ammunition, ammoAmounts);
  SavedStock::SaveChoice(accountId, "SelectedAmmo", selectedAmmoId);
}
