// The islands of the sea map that is shown, seen from straight above, over the element's whole rectangle.
#pragma once

#include "ui/UiRect.h"

class MinimapIslandOverlay : public Component {
 public:
  void OnFrame() override;

 private:
  void ShowIslands();
  Rect shown_;  // the bounds of the sea map
};
