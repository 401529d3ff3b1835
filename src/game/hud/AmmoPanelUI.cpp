#include "game/hud/AmmoPanelUI.h"

#include "base/Format.h"
#include "common/Captain.h"
#include "common/content/AmmoDefinition.h"
#include "common/content/Databases.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"

namespace {

// What the captain has seen in the list, on this computer.
std::string SeenKey() {
  return Format("AmmoSeen.{0}", Captain::Own().account);
}

std::string WithNews(std::string seen) {
  const auto* inventory = OfOwnShip<PlayerAmmoInventoryOnline>();
  if (!inventory) return seen;
  for (const auto& [ammoId, amount] : inventory->ammoAmounts) {
    const std::string entry = Format("[{0}]", ammoId);
    if (amount > 0 && seen.find(entry) == seen.npos) seen += entry;
  }
  return seen;
}

}  // namespace

bool AmmoPanelUI::HasNews() {
  const auto* inventory = OfOwnShip<PlayerAmmoInventoryOnline>();
  if (!inventory || inventory->ammoAmounts.Size() < 2) return false;
  const std::string seen = Program::Current().preferences.GetText(SeenKey());
  return WithNews(seen) != seen;
}

void AmmoPanelUI::OnFrame() {
  StockPanelUI::OnFrame();
  if (!HasNews()) return;
  Preferences& saved = Program::Current().preferences;
  saved.SetText(SeenKey(), WithNews(saved.GetText(SeenKey())));
}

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
