// Loot on the water: it rocks on the swell and sends out rings, and bursts into sparkles when a captain takes
// it.
#pragma once

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class Particles;
class SpriteRenderer;
class StaticModelView;

class FloatingPickupFx : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShipSprite;

  // Its picture leaves the water, in light. A model goes by itself.
  void Burst(bool hasCoins);

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  void MakeWay();

  float aside_ = 0;  // of its place
  SpriteRenderer* picture_ = nullptr;
  const StaticModelView* model_ = nullptr;  // in place of the picture, if it has one
  float phase_ = 0;
  double nextRipple_ = 0;
};
