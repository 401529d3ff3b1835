// What the places of the daily ranking are worth. Ranks are numbers from 11 to 19, the greatest for the first
// place; 0 is none.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

struct RankThresholds {
  struct Row {
    int32_t lastPlace, rankId;
  };
  static constexpr std::array<Row, 9> Rows = {
      {{1, 19}, {10, 18}, {30, 17}, {100, 16}, {200, 15}, {400, 14}, {700, 13}, {1000, 12}, {INT32_MAX, 11}}};

  // Everybody has the first hundred.
  static constexpr bool HasEarnedRankPoints(int64_t rankPoint) { return rankPoint > 100; }

  static constexpr int32_t GetRankIdByPosition(int32_t place) {
    return std::ranges::find_if(Rows, [place](const Row& row) { return place <= row.lastPlace; })->rankId;
  }
  // 0 for the last one, as for no rank.
  static constexpr int32_t GetNextRankId(int32_t rankId) {
    return rankId == Rows.front().rankId ? 0 : std::max(rankId + 1, Rows.back().rankId);
  }
  static constexpr int32_t GetLowerRankId(int32_t rankId) {
    return rankId > Rows.back().rankId ? rankId - 1 : 0;
  }
};
