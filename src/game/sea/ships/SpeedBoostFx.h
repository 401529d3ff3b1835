// A ship that a speed stone drives: a pulse when it begins, a glow around the hull, two lines behind it and
// streaks along its sides. Cyan, or whiter where the water is as well; of a strong stone, orange.
#pragma once

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"
#include "game/sea/effects/Particles.h"

class ShipMovement;
class ShipSpriteController;
class SpriteRenderer;

class SpeedBoostFx : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::SeaVisuals;

  // An older look besides: small pictures of the stone behind the ship.
  bool legacyIconTrail = false;

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  void Leave(Particles& particles, Color color, float size, float seconds);

  const ShipMovement* movement_ = nullptr;
  const ShipSpriteController* looks_ = nullptr;
  const SpriteRenderer* picture_ = nullptr;
  bool wasBoosted_ = false;
  Vec2 before_, ahead_ = {1, 0};
  float speed_ = 0;  // smoothed
};
