// Where a visitor comes from, for what has a limit: nobody shall take all of it.
//
//   if (AreFull(OriginsOf(visitor), newAccounts, 50)) …
#pragma once

#include <functional>
#include <string>
#include <vector>

// His own network, and of IPv6 the wider ones around it: a home often has 256 networks, and a firm 65,536.
std::vector<std::string> OriginsOf(const std::string& visitor);

// Whether one of them has as many as it admits; `counts` has them by origin. His own admits `most`. Strangers
// may share the wider ones, so each admits twice as much as the one before: nobody fills it alone.
template <class Counts, class Count = std::identity>
bool AreFull(const std::vector<std::string>& origins, const Counts& counts, int most, Count count = {}) {
  for (const std::string& each : origins) {
    const auto found = counts.find(each);
    if (found != counts.end() && std::invoke(count, found->second) >= most) return true;
    most *= 2;
  }
  return false;
}
