// The islands that guilds capture. Nobody can capture one yet.
#pragma once

#include <cstdint>

struct IslandManager {
  // What the guild's captains save in the markets: 0.05 is 5 %.
  static float GetGuildMarketDiscount(int32_t /*guildId*/) { return 0; }
};
