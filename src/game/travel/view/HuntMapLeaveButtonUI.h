// The button that takes the ship back from the hunt map or a bonus map: below the minimap, above the tasks.
#pragma once

#include "ui/UiRect.h"

class HuntMapLeaveButtonUI : public Component {
 public:
  static HuntMapLeaveButtonUI& AddTo(UiRect& hud);

  void SetVisible(bool visible);
  void OnLeaveButtonClicked();
};
