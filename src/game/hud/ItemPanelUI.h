// What the captain carries for use: a click uses it, or switches powder and shield on and off.
#pragma once

#include "game/hud/StockPanelUI.h"

struct UsableItemDefinition;

class ItemPanelUI : public StockPanelUI {
 public:
  static ItemPanelUI& AddTo(UiRect& hud, UiRect& opener) {
    return AddPanel<ItemPanelUI>(hud, "ItemPanel", opener, HudUi::L("Eşyalar", "Items"));
  }

 private:
  virtual bool Lists(const UsableItemDefinition&) const { return true; }
  std::vector<Kind> Kinds() const override;
  void Choose(const std::string& id) override { HotbarPanelUI::Use(HotbarAction::Item, id); }
};
