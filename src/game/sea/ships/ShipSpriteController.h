// Shows a ship or a monster as a picture that follows its heading: sixteen views all the way round, or four
// from the corners.
#pragma once

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"
#include "game/sea/ships/Ship3DSpriteSet.h"

class ShipNetworkSync;
class SpriteRenderer;

class ShipSpriteController : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShipSprite;
  static constexpr int kOrder = 20;  // islands have 5

  float size = 1;       // as a share of the look's own
  float flyHeight = 0;  // over the sea, as a share of its length

  // The sheet of a look: "Ships/skin_1".
  explicit ShipSpriteController(std::string look) : look_(std::move(look)) {}

  void Show(std::string look, bool damaged = false);
  const Ship3DSpriteSet& set() const { return *set_; }
  bool isDamaged() const { return isDamaged_; }
  // In degrees, counter-clockwise from the right, smoothed.
  float Heading() const { return heading_; }
  // In units, along the ship.
  float HullLength() const;
  // From the side, as panels show it.
  const SpritePtr& Portrait() const;

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  static constexpr float kTurnSpeedDeg = 1500;

  std::string look_;
  const Ship3DSpriteSet* set_ = nullptr;
  bool isDamaged_ = false;
  SpriteRenderer* renderer_ = nullptr;
  ShipNetworkSync* looks_ = nullptr;
  float heading_ = 225;
  bool headingIsKnown_ = false;
};
