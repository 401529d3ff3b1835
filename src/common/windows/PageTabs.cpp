#include "common/windows/PageTabs.h"

void PageTabs::Show(size_t place) {
  shown_ = place;
  for (size_t i = 0; i < tabs_.size(); ++i) {
    UiKit::Choose(tabs_[i].button.Get(), i == place);
    tabs_[i].page->object().SetActive(i == place);
  }
  Refresh();
}
