// Sails an object by the keys W, A, S and D, without a server: for a ship alone on its sea. The picture below
// it rolls and bobs on the waves; a model there pitches as well.
#pragma once

#include "base/Vector.h"
#include "engine/Object.h"

class ShipController : public Component {
 public:
  float rollAmplitude = 2.5f, rollFrequency = 0.4f;  // degrees, a second
  float pitchAmplitude = 1.2f, pitchFrequency = 0.3f;
  float bobAmplitude = 0.08f, bobFrequency = 0.35f;  // units, a second
  float moveSpeed = 5;                               // units a second; half of it astern
  float turnSpeed = 90;                              // degrees a second
  float acceleration = 3;
  float hullLength = 16, hullWidth = 6, waveTiltInfluence = 0.5f;  // leans with the waves of a WaterManager
  float turnLean = 3;   // degrees of roll in a full turn at full speed
  float phaseSeed = 0;  // so that two ships do not sway alike

  // What sways: at first the first child.
  void SetVisual(Object* visual);

  void OnCreate() override;
  void OnFrame() override;

 private:
  void Sway();
  float ShareOfSpeed() const;

  Ref<Object> visual_;
  Vec2 basePosition_;
  float baseRotation_ = 0;
  float speed_ = 0, turn_ = 0;
};
