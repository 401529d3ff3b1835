// The button that takes the ship back from the hunt map or a bonus map.
#pragma once

#include "game/travel/view/MapPillButton.h"

class HuntMapLeaveButtonUI : public Component {
 public:
  static HuntMapLeaveButtonUI& AddTo(UiRect& hud);

  void SetVisible(bool visible);
  void OnLeaveButtonClicked();

 private:
  Ref<MapPillButton> pill_;
};
