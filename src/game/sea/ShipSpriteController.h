// Shows a ship as a picture that follows its heading: sixteen views all the way round.
#pragma once

#include <vector>

#include "engine/Component.h"
#include "render/Sprite.h"

class ShipNetworkSync;
class SpriteRenderer;

class ShipSpriteController : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShipSprite;

  // The sheet of a look: "Ships/skin_1".
  explicit ShipSpriteController(std::string look) : look_(std::move(look)) {}

  void Show(std::string look, bool damaged = false);
  // In degrees, counter-clockwise from the right, smoothed.
  float Heading() const { return heading_; }

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  static constexpr float kTurnSpeedDeg = 1500;

  std::string look_;
  std::vector<SpritePtr> directionalFrames_;
  SpriteRenderer* renderer_ = nullptr;
  ShipNetworkSync* looks_ = nullptr;
  float heading_ = 225;
  bool headingIsKnown_ = false;
};
