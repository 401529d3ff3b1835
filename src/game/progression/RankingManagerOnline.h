// The leaderboards and season leagues. There are none yet.
#pragma once

#include <cstdint>

class RankingManagerOnline {
 public:
  static RankingManagerOnline* Instance() { return nullptr; }
  int32_t ServerGetBestSeasonPlace(int32_t) const { return 0; }
};
