// What the captain carries for use: a click uses it, or switches powder and shield on and off.
#pragma once

#include "game/hud/StockPanelUI.h"

class ItemPanelUI : public StockPanelUI {
 public:
  static ItemPanelUI& AddTo(UiRect& hud) { return AddPanel<ItemPanelUI>(hud, "ItemPanel", 108); }
  ItemPanelUI() : StockPanelUI(HotbarAction::Item) {}

 private:
  std::vector<Kind> Kinds() const override;
  void Choose(const std::string& id) override { HotbarPanelUI::Use(HotbarAction::Item, id); }
};
