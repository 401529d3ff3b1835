// The button that takes the ship to the next map, shown while it lies at an edge of its own. Its key is G.
#pragma once

#include "ui/UiControl.h"
#include "ui/UiLabel.h"

class MapChangeButtonUI : public Component {
 public:
  static MapChangeButtonUI& AddTo(UiRect& hud);

  // False when it is not shown or locked.
  bool TriggerIfVisible();
  void OnFrame() override;

 private:
  Ref<UiButton> changeButton_;
  Ref<UiLabel> label_;
};
