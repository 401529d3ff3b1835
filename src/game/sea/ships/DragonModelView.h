// Flies a dragon over the place of an enemy: it beats its wings, leans into its turns, and breathes fire on
// what it shoots at.
#pragma once

#include <optional>

#include "game/sea/ships/Ship3DLiveView.h"
#include "game/sea/ships/ShipSpriteController.h"

class DragonModelView : public Ship3DLiveView {
 public:
  float hoverAmplitude = 0.14f;                // units
  float bankPerTurnRate = 0.5f, maxBank = 26;  // degrees

  // Turns to a place on the water and breathes on it. Where its mouth will be: none while no dragon is seen.
  struct Mouth {
    Vec2 water;  // the place below it
    float height;
  };
  std::optional<Mouth> Breathe(Vec2 target);

  void OnEnable() override;
  void OnAfterFrame() override;

 private:
  float WantedHeading() const override;
  void Pose(float step) override;
  // Its wings and tail are in the air.
  float Reach() const override { return ship().HullLength() / 2; }
  std::optional<Mouth> MouthWhen(const Transform& turn) const;
  void BlowFire(float step) const;

  Vec2 target_;
  double facesUntil_ = 0, blowsUntil_ = 0;
};
