// What stands under a fighter: name, hit points and the like. Seen from farther away it grows against the
// view, so that it can still be read, and from close by it does not grow with the ships; where plates lie on
// each other, NameCrowd says which one stays bright.
#pragma once

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class Nameplate : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::Nameplates;

  static float ScaleForView();

  float brightness = 1;  // less where another lies on it

  void OnAfterFrame() override;

 private:
  float strength_ = 1;
};
