// The captain's ship from inside, in four pages: the captain and the ship, what is on board and in the depot,
// what supports them for some time, and the designs that the ship can wear.
#pragma once

#include <array>
#include <string>

#include "common/windows/KitWindow.h"

// Shows what the captain has now; asked a few times a second while it is seen.
class ShipPage : public Component {
 public:
  virtual void Refresh() = 0;
};

class ShipPanelUI : public KitWindow {
 public:
  enum class Page { General, Depot, Support, Designs };

  // With its entry in the menus.
  static ShipPanelUI& AddTo(Scene& scene);
  void ShowPage(Page page);

 protected:
  TitlePair Title() const override { return {"Gemi Paneli", "Ship Panel"}; }
  Vec2 Size() const override { return {1020, 660}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override { ShowPage(Page::General); }
  void ShowNow() override;

 private:
  struct Tab {
    Ref<UiButton> button;
    Ref<ShipPage> page;
  };
  std::array<Tab, 4> tabs_;
  size_t shown_ = 0;
};
