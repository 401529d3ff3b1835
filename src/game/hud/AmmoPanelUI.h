// The ammunition aboard: a click chooses what the cannons fire.
#pragma once

#include "common/localization/HudUi.h"
#include "game/hud/StockPanelUI.h"

class AmmoPanelUI : public StockPanelUI {
 public:
  static AmmoPanelUI& AddTo(UiRect& hud, UiRect& opener) {
    return AddPanel<AmmoPanelUI>(hud, "AmmoPanel", opener, HudUi::L("Gülleler", "Cannonballs"));
  }

 private:
  std::string_view SeenKey() const override { return "AmmoSeen"; }
  std::vector<Kind> Kinds() const override;
  void Choose(const std::string& id) override;
};
