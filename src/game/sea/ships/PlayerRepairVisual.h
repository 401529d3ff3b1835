// Over a captain's ship: pluses that rise while its crew repairs, and a sign that blinks red when the hull is
// nearly gone. The captain hears the hammers too.
#pragma once

#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class PlayerRepairOnline;
class Combatant;
class SpriteRenderer;

class PlayerRepairVisual : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShipViews;

  static void AddTo(Object& ship);

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  const PlayerRepairOnline* repair_ = nullptr;
  const Combatant* hull_ = nullptr;
  SpriteRenderer* sign_ = nullptr;
  bool wasRepairing_ = false;
};
