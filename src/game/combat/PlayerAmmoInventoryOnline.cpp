#include "game/combat/PlayerAmmoInventoryOnline.h"

#include "common/content/AmmoDefinition.h"
#include "common/content/Catalogue.h"
#include "common/content/PlayerShipTemplate.h"
#include "common/saving/SavedStock.h"

void PlayerAmmoInventoryOnline::OnServerStart() {
  for (const auto& [ammoId, amount] : ContentOf<PlayerShipTemplate>().startingAmmo) {
    ammoAmounts.Set(ammoId, amount);
    if (selectedAmmoId->empty()) selectedAmmoId = ammoId;
  }
}

void PlayerAmmoInventoryOnline::Load(int32_t accountId) {
  SavedStock::Load(accountId, "Ammo_", ContentOf<Catalogue<AmmoDefinition>>(), ammoAmounts);
  SavedStock::LoadChoice(accountId, "SelectedAmmo", selectedAmmoId);
}

void PlayerAmmoInventoryOnline::Save(int32_t accountId) {
  SavedStock::Save(accountId, "Ammo_", ContentOf<Catalogue<AmmoDefinition>>(), ammoAmounts);
  SavedStock::SaveChoice(accountId, "SelectedAmmo", selectedAmmoId);
}
