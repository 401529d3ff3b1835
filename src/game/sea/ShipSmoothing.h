// Where a client shows a ship between two words of the server. The ship sails on at its speed, and is compared with
// where the server's must be by now: small errors are left, larger ones glide away without a step backwards, and a jump
// of more than two units is one that the server ordered.
#pragma once

#include "base/Vector.h"
#include "engine/Component.h"

class ShipMovement;
class ShipNetworkSync;

class ShipSmoothing : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShownMovement;

  // The own ship answers a click before the server does: it sets off at once, for half a second at most.
  void SetOffTowards(Vec2 target);

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  Vec2 ShownHeading(float step);
  // The server's place is old news: by so much its ship has sailed on.
  float SecondsBehind() const;

  ShipMovement* movement_ = nullptr;
  ShipNetworkSync* looks_ = nullptr;
  Vec2 shown_, lastServerPlace_, guess_, target_;
  float guessTimeLeft_ = 0;
  double lastServerChange_ = 0;
  bool isPlaced_ = false, hasTarget_ = false;
};
