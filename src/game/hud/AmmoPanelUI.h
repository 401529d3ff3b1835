// The ammunition aboard: a click chooses what the cannons fire.
#pragma once

#include "common/localization/HudUi.h"
#include "game/hud/StockPanelUI.h"

class AmmoPanelUI : public StockPanelUI {
 public:
  static AmmoPanelUI& AddTo(UiRect& hud, UiRect& opener) {
    return AddPanel<AmmoPanelUI>(hud, "AmmoPanel", opener, HudUi::L("Gülleler", "Cannonballs"));
  }

  // Something aboard that the captain has not yet seen in this list: new captains would fire the weakest for
  // ever.
  static bool HasNews();

  void OnFrame() override;

 private:
  std::vector<Kind> Kinds() const override;
  void Choose(const std::string& id) override;
};
