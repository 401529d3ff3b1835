// The button that takes the ship to the next map, shown while it lies at an edge of its own. Its key is G,
// unless the player chose another.
#pragma once

#include "game/travel/view/MapPillButton.h"

class MapChangeButtonUI : public Component {
 public:
  static MapChangeButtonUI& AddTo(UiRect& hud);

  // False when it is not shown or locked.
  bool TriggerIfVisible();
  void OnFrame() override;

 private:
  void ShowKey(const std::string& key);

  Ref<MapPillButton> pill_;
  Ref<UiLabel> keyText_;
};
