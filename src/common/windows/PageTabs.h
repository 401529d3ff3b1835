// Tabs of a window, of which one is chosen, and the page that it shows.
#pragma once

#include <vector>

#include "common/windows/KitWindow.h"

// Shows what the captain has now; asked a few times a second while it is seen.
class WindowPage : public Component {
 public:
  virtual void Refresh() = 0;
};

class PageTabs {
 public:
  void Add(UiButton& tab, WindowPage& page) { tabs_.push_back({tab, page}); }
  void Clear() { tabs_.clear(); }
  void Show(size_t place);
  void Refresh() { tabs_[shown_].page->Refresh(); }

 private:
  struct Tab {
    Ref<UiButton> button;
    Ref<WindowPage> page;
  };
  std::vector<Tab> tabs_;
  size_t shown_ = 0;
};
