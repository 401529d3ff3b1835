// The hours in which pearl packs hold more pearls, for everybody at once.
#pragma once

#include <cstdint>

struct StarterPackDefinition;

struct PearlEventManager {
  static double SecondsRemaining();  // 0 while there is no event
  // By how much the pearls of that pack are multiplied now.
  static int32_t GetPearlMultiplierFor(const StarterPackDefinition& pack);
};
