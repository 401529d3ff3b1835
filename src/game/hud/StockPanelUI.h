// A list over the action panel of one kind of goods aboard: AmmoPanelUI, HarpoonPanelUI and ItemPanelUI. A
// click chooses or uses; a row can be dragged onto the hotbar.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/hud/HotbarPanelUI.h"
#include "ui/UiControl.h"

class StockPanelUI : public Component {
 public:
  void Toggle();
  void Hide() { object().SetActive(false); }

  void OnFrame() override;

 protected:
  struct Kind {
    std::string id, name, icon;
    int32_t damage = 0;  // of what is shot
    int32_t amount = 0;
    bool isSelected = false;
  };
  explicit StockPanelUI(HotbarAction action) : action_(action) {}

  virtual std::vector<Kind> Kinds() const = 0;
  virtual void Choose(const std::string& id) = 0;

  // Hidden at first, over the action of that place.
  template <class Panel>
  static Panel& AddPanel(UiRect& hud, std::string name, float x) {
    auto& panel = AddFrame(hud, std::move(name), x).object().template Add<Panel>();
    panel.Hide();
    return panel;
  }

 private:
  static UiRect& AddFrame(UiRect& hud, std::string name, float x);
  // Everything that the rows show, to see when they are out of date.
  static std::string StateOf(const std::vector<Kind>& kinds);
  void Refresh();
  void AddRow(const Kind& kind, float down);

  const HotbarAction action_;
  std::string shown_;
};
