// What a ship's equipped cannons can do together. No ship has cannons yet.
#pragma once

#include "common/content/AmmoDefinition.h"
#include "engine/Object.h"

struct ShipAttackPower {
  bool anyCannon = false;
  int64_t damage = 0;
  const AmmoDefinition* ammo = nullptr;  // the selected one
  float bestRange = 0, worstRange = 0, bestReload = 0, worstReload = 0;

  static ShipAttackPower Compute(const Object&) { return {}; }
};
