// What the captain carries for use, with what it does and how long until the next. A run of a bonus map that
// waits can be gone on with, although its map is used up.
#pragma once

#include "common/localization/HudUi.h"
#include "game/hud/StockPanelUI.h"

struct UsableItemDefinition;

class ItemPanelUI : public StockPanelUI {
 public:
  static ItemPanelUI& AddTo(UiRect& hud, UiRect& opener) {
    return AddPanel<ItemPanelUI>(hud, "ItemPanel", opener, HudUi::L("Eşyalar", "Items"));
  }
  // In a few words, with its figures.
  static std::string EffectOf(const UsableItemDefinition& item);

 private:
  std::string_view SeenKey() const override { return "ItemSeen"; }
  virtual bool Lists(const UsableItemDefinition& item) const;
  std::vector<Kind> Kinds() const override;
  bool StaysOpen() const override { return true; }
  void Choose(const std::string& id) override { HotbarPanelUI::Use(HotbarAction::Item, id); }
};
