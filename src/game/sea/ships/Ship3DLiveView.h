// Shows a ship as a model in place of its picture: it turns smoothly, heels in a turn, and rises, pitches and
// rolls with the swell. A monster swims. The picture stays until the model can be seen, and where there is
// none. All else about the picture holds for the model: colour, order, whether it shows.
#pragma once

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"
#include "render/Model.h"

class ModelRenderer;
class ShipSpriteController;
class SpriteRenderer;

class Ship3DLiveView : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShipViews;

  // In degrees, units and turns a second: how a ship moves on a calm sea. In a swell it does a third of that.
  float rollAmplitude = 2.2f, rollFrequency = 0.32f;
  float pitchAmplitude = 1.1f, pitchFrequency = 0.24f;
  float bobAmplitude = 0.025f, bobFrequency = 0.3f;
  float waveTiltScale = 0.6f, waveBobScale = 1;  // how much of the swell it follows

  // On small devices captains' ships stay pictures.
  static bool Enabled();
  // How a model lies on the sea that looks in this direction.
  static Transform LookingTo(float heading);
  // Of the hull, in units. False while the ship shows as a picture.
  bool TryGetHullSize(float& length, float& beam) const;

  void OnCreate() override;
  void OnAfterFrame() override;
  void OnDisable() override;

 protected:
  // In degrees, counter-clockwise from the right.
  virtual float WantedHeading() const;
  virtual void Pose(float step);
  float Time() const;
  // How far its name must stay away, whichever way it points.
  virtual float Reach() const;

  const ShipSpriteController& ship() const { return *ship_; }
  ModelRenderer& model() const { return *model_; }
  float heading() const { return yaw_; }
  float turning() const { return turning_; }  // degrees a second
  float secondsToTurn = 0.16f;

 private:
  void TurnTo(float heading, float step);
  void AlignNameplate();

  ShipSpriteController* ship_ = nullptr;
  SpriteRenderer* picture_ = nullptr;
  ModelRenderer* model_ = nullptr;
  bool isCaptain_ = false;
  float phase_ = 0;  // so that no two ships rock alike
  float yaw_ = 0, turning_ = 0;
  bool hasYaw_ = false;
  std::optional<float> meanSwell_;
};
