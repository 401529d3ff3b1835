// Lets other ships fade into the distance, with all that belongs to them: the captain sees only so far.
#pragma once

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class ShipDistanceFade : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShipViews;

  // In units from the player's own ship.
  float fadeFullVisibleDistance = 13.5f, fadeInvisibleDistance = 15;
  float fadeSpeed = 9;  // a second, for ships that appear at once

  // Whether the captain sees anything of it. What has no such fade is always in sight.
  static bool IsInSight(const Object& ship);

  void OnAfterFrame() override;

 private:
  float opacity_ = 0, shownOpacity_ = 1;
  double nextRefresh_ = 0;
};
