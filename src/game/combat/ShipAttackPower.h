// What a ship's equipped cannons can do together, as players read it.
#pragma once

#include "common/content/AmmoDefinition.h"
#include "engine/Object.h"

struct ShipAttackPower {
  bool anyCannon = false;
  int64_t damage = 0;
  const AmmoDefinition* ammo = nullptr;
  float bestRange = 0, worstRange = 0, bestReload = 0, worstReload = 0;

  // With that ammunition, else with the selected one.
  static ShipAttackPower Compute(const Object& ship, const AmmoDefinition* ammo = nullptr);
  // The damage of cannons with what gunner, castle and bonus maps add.
  static int64_t WithBonuses(const Object& ship, int64_t damage);

  // "12.345+"
  static std::string FormatDamage(int64_t damage);
  // "12–18+(m)", or "-" without cannons
  static std::string FormatRange(const ShipAttackPower& power);
  // "7,25+(s)"
  static std::string FormatReload(const ShipAttackPower& power);
};
