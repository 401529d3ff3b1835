// The captain's ship from inside, in four pages: the captain and the ship, what is on board and in the depot,
// what supports them for some time, and the designs that the ship can wear.
#pragma once

#include "common/windows/KitWindow.h"
#include "common/windows/PageTabs.h"

class ShipPanelUI : public KitWindow {
 public:
  enum class Page { General, Depot, Support, Designs };

  // With its entry in the menus.
  static ShipPanelUI& AddTo(Scene& scene);
  void ShowPage(Page page) { pages_.Show(static_cast<size_t>(page)); }

 protected:
  TitlePair Title() const override { return {"Gemi Paneli", "Ship Panel"}; }
  Vec2 Size() const override { return {1020, 660}; }
  void BuildContent(UiRect& body) override;
  void OnOpened() override { ShowPage(Page::General); }
  void ShowNow() override { pages_.Refresh(); }

 private:
  PageTabs pages_;
};
