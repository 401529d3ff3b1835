// The money of all captains together, wherever it is kept, beside what the trail and the guilds' logs tell.
#pragma once

#include <array>
#include <map>
#include <set>
#include <string>

#include "common/content/Goods.h"

class Books {
 public:
  explicit Books(int32_t captains) : captains_(captains) {}

  // As the books stand now. Call it on the server, as all others.
  void Open();
  // What has changed since without a word of the trail, or is told and has not changed; empty when all is
  // right.
  std::string Compare();
  // The same for a new server, whose trail begins anew.
  void GoOnWithNewTrail() { heard_ = 0; }
  // The trail has told of the captain's money or goods when they were compared last.
  bool HaveChangedFor(int32_t captain) const { return changed_.contains(captain); }

 private:
  using Money = std::array<int64_t, Goods::Mojo + 1>;
  struct Holdings {
    std::map<int32_t, Money> wallets;  // by account
    Money others{};                    // stakes of duels and the banks of guilds
  };
  Holdings Held() const;
  // What came to each since the last time, or went.
  Holdings Told();

  const int32_t captains_;
  Holdings known_;
  std::set<int32_t> changed_;  // accounts
  int64_t heard_ = 0;          // the last line of the trail
};
