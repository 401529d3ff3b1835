// A ring on the water around a ship: the player's own, an enemy who fires; a gun-sight round a target. Stands
// on an object below the ship's.
#pragma once

#include "base/Color.h"
#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class ShipSpriteController;
class SpriteRenderer;

class SelectionRingFX : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShipViews;

  Color color = {0.8f, 0.97f, 1, 0.85f};
  float sizeFactor = 1.25f;  // of the hull's length
  bool isTarget = false;

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  ShipSpriteController* ship_ = nullptr;
  SpriteRenderer *ring_ = nullptr, *shade_ = nullptr;
};
