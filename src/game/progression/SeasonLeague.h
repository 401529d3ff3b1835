// The monthly competition for battle points: its calendar, by UTC, and what its first places win.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "base/Time.h"
#include "common/GameCalendar.h"

struct SeasonLeague {
  static constexpr int64_t MinScore = 1000;  // without it no place wins anything
  static constexpr size_t RewardedPlaces = 100;
  static constexpr int32_t ClaimableSeasons = 3;

  struct Tier {
    int32_t fromPlace, toPlace;
    int64_t gold, pearl;
  };
  static constexpr std::array<Tier, 6> Tiers = {{{1, 1, 3'000'000, 50'000},
                                                 {2, 3, 2'000'000, 30'000},
                                                 {4, 10, 1'000'000, 15'000},
                                                 {11, 25, 500'000, 8'000},
                                                 {26, 50, 250'000, 4'000},
                                                 {51, 100, 100'000, 2'000}}};
  // Null when that place wins nothing.
  static const Tier* RewardFor(int32_t place, int64_t score);

  // Seasons are numbers that count months; 0 is none. Files and players see "2026-12".
  static int32_t At(UtcTime moment);
  static int32_t Current();
  static std::string Id(int32_t season);
  static int32_t Parse(std::string_view id);
  static int64_t EndUnix(int32_t season);
  // As GameCalendar has them.
  static bool HasTurned(int32_t saved, int32_t current);
  static bool IsMistake(int32_t season) { return GameCalendar::IsMistake(StartOf(season)); }
  static bool IsClaimable(int32_t season, int32_t current) {
    return season > 0 && season < current && season >= current - ClaimableSeasons;
  }

 private:
  static UtcTime StartOf(int32_t season);
};
