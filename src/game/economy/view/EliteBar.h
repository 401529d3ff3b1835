// How far the captain is on the way to the next elite level, on the ship panel's pages.
#pragma once

#include "common/windows/UiKit.h"

class EliteBar : public Component {
 public:
  static EliteBar& AddTo(UiRect& parent);
  void Show();

  UiRect& rect() const { return *Sibling<UiRect>(); }

 private:
  Ref<UiRect> fill_;
  Ref<UiLabel> text_;
};
