// All harpoons that there are, with what the captain has of each: a click chooses what is thrown.
#pragma once

#include "common/localization/HudUi.h"
#include "game/hud/StockPanelUI.h"

class HarpoonPanelUI : public StockPanelUI {
 public:
  static HarpoonPanelUI& AddTo(UiRect& hud, UiRect& opener) {
    return AddPanel<HarpoonPanelUI>(hud, "HarpoonPanel", opener, HudUi::L("Zıpkınlar", "Harpoons"));
  }

 private:
  std::string_view SeenKey() const override { return "HarpoonSeen"; }
  std::vector<Kind> Kinds() const override;
  void Choose(const std::string& id) override;
};
