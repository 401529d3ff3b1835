// Where a client shows a ship between two words of the server. The ship sails on at its speed, and is
// compared with where the server's must be by now: small errors are left, larger ones glide away without a
// step backwards. It jumps only when the server's has gone further than it can sail.
#pragma once

#include "base/Vector.h"
#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class ShipLocalPrediction;
class ShipMovement;
class ShipNetworkSync;

class ShipRemoteFollower : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShownMovement;

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  void Approach(Vec2 place, float speedBack);

  ShipMovement* movement_ = nullptr;
  ShipNetworkSync* looks_ = nullptr;
  ShipLocalPrediction* prediction_ = nullptr;
  Vec2 shown_, lastServerPlace_;
  double lastServerChange_ = 0;
  bool isPlaced_ = false;
};
