// Where the own ship is, as one tells it to others: "07/BE".
#pragma once

#include "ui/UiLabel.h"

class PlayerCoordinateUI : public Component {
 public:
  // On the minimap's lower rim.
  static void AddTo(UiRect& minimap);

  void OnAfterFrame() override;

 private:
  Ref<UiLabel> coordinateText_;
};
