// Lets other ships fade into the distance, with all that belongs to them: the captain sees only so far. A
// ship that sinks fades too. Monsters and loot, which he looks for, show on the whole screen.
#pragma once

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class ShipDistanceFade : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShipViews;

  // In units from the player's own ship.
  float fadeFullVisibleDistance = 13.5f, fadeInvisibleDistance = 15;
  float fadeSpeed = 9;  // a second, for ships that appear at once
  float sunk = 0;       // 1 when nothing is left to see; a captain's ship goes down by itself

  // As far as the server tells of it.
  void ShowFromAfar() {
    fadeFullVisibleDistance = 55;
    fadeInvisibleDistance = 60;
  }

  // Whether the captain sees anything of it. What has no such fade is always in sight.
  static bool IsInSight(const Object& ship);
  // How much of it shows at this moment, 0 to 1.
  static float OpacityOf(const Object& ship);

  void OnAfterFrame() override;

 private:
  float OpacityWanted() const;

  float opacity_ = 0, shownOpacity_ = 1;
  double nextRefresh_ = 0;
};
