// Powder, shield and the like, which a click switches on and off.
#pragma once

#include "common/content/UsableItemDefinition.h"
#include "common/localization/HudUi.h"
#include "game/hud/ItemPanelUI.h"

class BuffPanelUI : public ItemPanelUI {
 public:
  static BuffPanelUI& AddTo(UiRect& hud, UiRect& opener) {
    return AddPanel<BuffPanelUI>(hud, "BuffPanel", opener, HudUi::L("Takviyeler", "Boosts"));
  }

 private:
  std::string_view SeenKey() const override { return "BoostSeen"; }
  bool Lists(const UsableItemDefinition& item) const override { return UseOf(item) == ItemUse::Switch; }
};
