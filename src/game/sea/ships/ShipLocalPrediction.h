// The own ship answers an order at once: the client finds the way that the server will find, and sails it a
// round trip ahead. What the server then tells of the ship is compared with where it was shown: a place
// beside that wake pulls the ship over gently, one far from it ends the prediction. When the server falls
// behind or silent, the ship waits for it.
#pragma once

#include <deque>

#include "common/maps/ShipPathFollower.h"
#include "engine/Component.h"
#include "game/sea/AfterFrameOrder.h"

class ShipMovement;
class ShipNetworkSync;

class ShipLocalPrediction : public Component {
 public:
  static constexpr AfterFrameOrder kAfterFrameOrder = AfterFrameOrder::ShownMovement;

  // With each order that goes to the server.
  void HandleLocalMoveRequested(Vec2 target);
  // Else the ship is shown like all others.
  bool IsSailing() const { return isSailing_; }

  void OnCreate() override;
  void OnAfterFrame() override;

 private:
  struct Trace {
    Vec2 at;
    double sailed;
  };
  void PrepareRoutes();
  void HearServer();
  bool IsOver() const;
  // In units, over where the server's ship must be by now.
  float Lead() const;
  bool MustWait();
  void Sail();
  void LeaveTrace();
  void Stop();

  ShipMovement* movement_ = nullptr;
  ShipNetworkSync* looks_ = nullptr;
  ShipPathFollower path_;
  std::deque<Trace> wake_;  // where the ship was shown, the latest last
  double sailed_ = 0;       // in units, all its way
  double heardAt_ = 0;      // … up to the place that the server told last
  double lastHeard_ = 0;    // when that was
  bool isWaiting_ = false;
  Rect preparedMap_;
  Vec2 shown_, lastServerPlace_;
  Vec2 aside_;      // still to go, to come into the server's wake
  float pace_ = 1;  // a little off while there is a lead
  double orderedAt_ = 0;
  double lastEvent_ = 0;  // when an order was given or carried out
  bool isSailing_ = false;
};
