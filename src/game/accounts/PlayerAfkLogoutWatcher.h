// Sends an idle player home. After five minutes without a hand on mouse, keys or screen and without a fight
// it asks, every few seconds, for the same logout countdown that the player could start.
#pragma once

#include "engine/Event.h"
#include "net/NetworkComponent.h"

class PlayerAfkLogoutWatcher : public NetworkComponent {
 public:
  float afkSeconds = 300;
  float retryIntervalSeconds = 5;
  bool countMouseMovementAsActivity = true;

  // The own client's captain has been away for too long.
  static Event<>& IdleTooLong();

  void OnOwnerStart() override { idleTimer_ = retryTimer_ = 0; }
  bool IsOwnersHand() const override { return true; }
  void OnFrame() override;

 private:
  bool HasRealInput();

  float idleTimer_ = 0, retryTimer_ = 0;
  Vec2 lastMousePosition_;
  bool mouseTrackingReady_ = false;
};
