// A tab at the end of a dock that folds it away and back. The dock's components go on: keys still work.
#pragma once

#include "ui/UiControl.h"

class BottomPanelSlideToggleUI : public Component {
 public:
  static void AddTo(UiRect& dock);

 private:
  void Toggle();
  Ref<UiRect> dock_;
};
