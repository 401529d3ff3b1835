// The ring on the water that shows where the player's ship is going. There is one at most.
#pragma once

#include "engine/Object.h"
#include "render/SpriteRenderer.h"

class ClickMarker : public Component {
 public:
  static void Show(Vec2 place, Object& ship);
  // The ship goes elsewhere now.
  static void Leave();

  void OnCreate() override;
  void OnFrame() override;

 private:
  void ShowAt(float radius, float alpha);

  Ref<Object> follower_;
  SpriteRenderer *ring_ = nullptr, *dot_ = nullptr;
  double startTime_ = 0, fadeStart_ = -1;
  float baseRadius_ = 0.15f;
};
