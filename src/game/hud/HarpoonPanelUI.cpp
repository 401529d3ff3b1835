#include "game/hud/HarpoonPanelUI.h"

#include "common/content/Catalogue.h"
#include "common/content/HarpoonDefinition.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "game/combat/PlayerHarpoonOnline.h"

std::vector<StockPanelUI::Kind> HarpoonPanelUI::Kinds() const {
  const auto* harpoons = OfOwnShip<PlayerHarpoonOnline>();
  if (!harpoons) return {};
  std::vector<Kind> kinds;
  for (const HarpoonDefinition& harpoon : ContentOf<Catalogue<HarpoonDefinition>>()) {
    kinds.push_back({HotbarAction::Harpoon, harpoon.harpoonId,
                     LocalizationManager::L(harpoon.nameKey, harpoon.displayName), harpoon.icon,
                     harpoon.damage, harpoons->GetCount(harpoon.harpoonId),
                     harpoons->selectedHarpoonId.Get() == harpoon.harpoonId});
  }
  return kinds;
}

void HarpoonPanelUI::Choose(const std::string& id) {
  if (auto* harpoons = OfOwnShip<PlayerHarpoonOnline>())
    harpoons->ToServer<&PlayerHarpoonOnline::CmdSelectHarpoon>(id);
}
