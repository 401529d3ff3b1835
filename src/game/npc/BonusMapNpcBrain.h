// Steers a ship of a bonus map in place of its patrol: it keeps to its own place on a ring round the captain
// whose run it belongs to, and shoots at nobody else.
#pragma once

#include "base/Vector.h"
#include "engine/Component.h"

class NetworkIdentity;

class BonusMapNpcBrain : public Component {
 public:
  BonusMapNpcBrain(NetworkIdentity& owner, int32_t slot, int32_t slotCount)
      : owner_(owner), slot_(slot), slotCount_(slotCount) {}

  void OnCreate() override;

 private:
  void Think();
  Vec2 GoalNear(Vec2 captain) const;

  Ref<NetworkIdentity> owner_;
  int32_t slot_, slotCount_;
  float standoff_ = 6;  // the radius of the ring
  double nextRepath_ = 0;
  Vec2 lastGoal_;
};
