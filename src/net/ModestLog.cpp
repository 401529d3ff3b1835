/*
 * Counts log lines by kind and address in windows of a minute, refuses those past the bounds, and
 * tallies the refused by address for one warning when the window has run out.
 */
#include "net/ModestLog.h"

#include <algorithm>
#include <vector>

#include "base/Log.h"
#include "engine/Clock.h"

bool ModestLog::Admits(fmt::string_view kind, const std::string& address) {
  constexpr int kMost = 60, kMostOfOneAddress = 3;
  // First, so that a window that has run out is closed before this line is counted.
  Tick();
  // The key is a view, so the text of a kind must outlive the window.
  Kind& known = kinds_[{kind.data(), kind.size()}];
  if (known.lines < kMost && known.byAddress[address] < kMostOfOneAddress) {
    ++known.lines;
    ++known.byAddress[address];
    return true;
  }
  ++leftOut_[address];
  return false;
}

void ModestLog::Tick() {
  const double now = Clock::Current().RealTime();
  if (now < minuteEnds_) return;
  minuteEnds_ = now + 60;
  kinds_.clear();
  if (leftOut_.empty()) return;
  std::vector<std::pair<std::string, int>> addresses(leftOut_.begin(), leftOut_.end());
  leftOut_.clear();
  int lines = 0;
  for (const auto& [address, count] : addresses) lines += count;
  // With two addresses this is the end, and both are sorted and named.
  const auto worst = addresses.begin() + std::min<std::ptrdiff_t>(3, std::ssize(addresses));
  std::partial_sort(addresses.begin(), worst, addresses.end(),
                    [](const auto& a, const auto& b) { return a.second > b.second; });
  std::string names;
  for (auto each = addresses.begin(); each != worst; ++each)
    names += fmt::format("{}{} ({})", names.empty() ? "" : ", ", each->first, each->second);
  LogWarning("[Network] {} more lines about {} in a minute, from {} addresses, most of them from {}", lines,
             whom_, addresses.size(), names);
}
