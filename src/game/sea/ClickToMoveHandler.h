// Sails the player's ship: a click on the water sends it there, and holding the button steers it towards the
// pointer.
#pragma once

#include "net/NetworkComponent.h"

class ShipLocalPrediction;
class ShipMovement;

class ClickToMoveHandler : public NetworkComponent {
 public:
  void OnOwnerStart() override;
  bool IsOwnersHand() const override { return true; }
  void OnFrame() override;

 private:
  bool HearsPointer() const;
  bool IsForTargeting(bool isRightClick) const;
  void HandleClick(bool isRightClick);
  void ExplainRepair() const;
  void ExplainStop();
  void HandleHoldSteer();
  void Send(Vec2 target);

  ShipMovement* movement_ = nullptr;
  ShipLocalPrediction* prediction_ = nullptr;
  bool isSteering_ = false, wasDeaf_ = false;
  double nextHoldSend_ = 0, sentAt_ = -1;
  Vec2 lastTarget_;
};
