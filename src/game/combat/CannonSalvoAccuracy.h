// Adds up the cannons of a volley: its damage before chance, and its hit chance weighted by damage.
#pragma once

#include <algorithm>
#include <cstdint>

class CannonSalvoAccuracy {
 public:
  void Add(int32_t damagePerCannon, int32_t count, int32_t hitPercent) {
    if (damagePerCannon < 1 || count < 1) return;
    const double damage = static_cast<double>(damagePerCannon) * count;
    rawDamage_ += damage;
    expectedDamage_ += damage * std::clamp(hitPercent, 0, 100) / 100;
  }

  double RawDamage() const { return rawDamage_; }
  float HitPercent() const {
    return rawDamage_ <= 0 ? 0 : static_cast<float>(expectedDamage_ * 100 / rawDamage_);
  }

 private:
  double rawDamage_ = 0, expectedDamage_ = 0;
};
