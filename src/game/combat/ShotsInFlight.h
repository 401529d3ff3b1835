// The shots that a fighter has in the air. Each claims its damage on its target, so that nobody wastes
// another one on a ship that will have sunk; the claim ends when the shot lands, or its fighter leaves the
// world.
#pragma once

#include <cstdint>
#include <map>

#include "game/combat/Combatant.h"

class ShotsInFlight {
 public:
  // The shot's number, from 1.
  uint32_t Fire(Combatant& target, int32_t damage);
  // False for one that was dropped meanwhile, or fired at a wreck that is back at sea: it does nothing.
  bool Land(uint32_t shot);
  void DropAt(const Object& target);
  // For OnServerStop of the component that fires.
  void DropAll();

 private:
  struct Claim {
    ShotTarget target;
    int32_t damage;
  };
  std::map<uint32_t, Claim> claims_;
  uint32_t last_ = 0;
};
