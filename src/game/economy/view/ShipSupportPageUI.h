// The ship panel's page of all that supports the captain for some time: premium, crews, decks, prizes of
// bonus maps; and the keys for chests.
#pragma once

#include <string>
#include <vector>

#include "common/windows/PageTabs.h"

class ShipSupportPageUI : public WindowPage {
 public:
  struct Support {
    std::string icon, name, time;
  };
  // Of the own ship, as it is now.
  static std::vector<Support> Active();

  void Build(UiRect& page, UiRect& window);
  void Refresh() override;

 private:
  Ref<UiRect> grid_;
  Ref<UiLabel> nothing_;
  std::string shown_;
};
