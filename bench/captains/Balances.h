// What is left of captains' money when their server has ended: the accounts on the disk, beside the trail of
// every change and what the captains have seen.
#pragma once

#include <map>
#include <string>

#include "Crowd.h"

struct BalanceCheck {
  std::map<std::pair<int32_t, std::string>, int64_t> saved;
  // Balances that were there for the last time longer before the end than that, and those that a later server
  // went on with as if they were others.
  static constexpr int64_t kMostLostMs = 2000;
  int wrong = 0;
  int64_t mostLostMs = 0;
  std::map<std::string, int> deeds;  // changes of money by what made them

  void Print(const char* when) const;
};

// The server must have ended, at `endMs`. `before` is the check after the end of the server before it.
BalanceCheck CheckBalances(const Path& data, const SeenBalances& seen, int64_t endMs,
                           const BalanceCheck* before = nullptr);
