#include "game/hud/AmmoPanelUI.h"

#include "common/content/AmmoDefinition.h"
#include "common/content/Databases.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"

std::vector<StockPanelUI::Kind> AmmoPanelUI::Kinds() const {
  const auto* inventory = OfOwnShip<PlayerAmmoInventoryOnline>();
  if (!inventory) return {};
  std::vector<Kind> kinds;
  for (const auto& [ammoId, amount] : inventory->ammoAmounts) {
    const AmmoDefinition* ammo = AmmoDatabase::GetAmmo(ammoId);
    if (!ammo || amount < 1) continue;
    kinds.push_back({HotbarAction::Ammo, ammoId, LocalizationManager::L(ammo->nameKey, ammo->displayName),
                     ammo->icon, ammo->damagePerCannon, amount, inventory->selectedAmmoId.Get() == ammoId});
  }
  return kinds;
}

void AmmoPanelUI::Choose(const std::string& id) {
  if (auto* inventory = OfOwnShip<PlayerAmmoInventoryOnline>())
    inventory->ToServer<&PlayerAmmoInventoryOnline::CmdSelectAmmo>(id);
}
