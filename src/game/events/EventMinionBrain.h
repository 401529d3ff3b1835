// Steers a ship that an event's admiral has called, in place of its patrol: it chases a captain near the
// admiral, each one of a crew another as far as there are enough, and never strays far from him. In safe
// waters it takes only who has hit him or itself.
#pragma once

#include <vector>

#include "base/Vector.h"
#include "engine/Component.h"

struct MinionRule;
class NetworkIdentity;
class NpcIdentityOnline;

class EventMinionBrain : public Component {
 public:
  // `order` is its place in the crew, from 0.
  EventMinionBrain(NpcIdentityOnline& admiral, int32_t order, const MinionRule& rule);

  NetworkIdentity* Target() const { return target_.Get(); }

  void OnCreate() override;

 private:
  void Think();
  bool IsInSafeWaters() const;
  bool IsSpared(const NetworkIdentity& captain) const;
  std::vector<NetworkIdentity*> PlayersNearAdmiral() const;
  void ChooseAmong(const std::vector<NetworkIdentity*>& captains);
  void MoveTo(Vec2 place);

  Ref<NpcIdentityOnline> admiral_;
  size_t order_, losses_ = 0;  // of captains that got away
  float targetRadius_, leashRadius_;
  Ref<NetworkIdentity> target_;
  double nextRepath_ = 0;
};
