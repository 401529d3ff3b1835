// The price on the heads of captains who sink others one after another. It grows with each, and whoever sinks
// the wanted one is paid it. Only kills that earn battle points count.
#pragma once

#include <cstdint>
#include <string>

#include "engine/Component.h"

class PlayerShipProfileOnline;

class BountyManager : public Component {
 public:
  static constexpr int32_t MinStreak = 3;
  static constexpr int64_t PerKill = 20'000, MaxBounty = 400'000;
  static int64_t BountyFor(int32_t streak);

  void OnCreate() override;

 private:
  static void OnCountedKill(PlayerShipProfileOnline& killer, PlayerShipProfileOnline& victim);
  static void Claim(PlayerShipProfileOnline& killer, const PlayerShipProfileOnline& victim, int64_t bounty);
};
