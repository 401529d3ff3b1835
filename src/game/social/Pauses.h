// Who may not do something again yet: "Pauses<int32_t> requests" by account, "Pauses<std::pair<…>>" for what
// one captain asks of another.
#pragma once

#include <algorithm>
#include <map>

#include "engine/Clock.h"

template <class Key>
class Pauses {
 public:
  void Begin(const Key& key, double seconds) {
    const double now = Clock::Current().UnscaledTime();
    if (until_.size() >= roomFor_) {
      std::erase_if(until_, [now](const auto& each) { return each.second <= now; });
      roomFor_ = 2 * until_.size() + 64;
    }
    until_[key] = now + seconds;
  }
  bool IsOn(const Key& key) const { return Left(key) > 0; }
  // In seconds.
  double Left(const Key& key) const {
    const auto found = until_.find(key);
    return found == until_.end() ? 0 : std::max(0.0, found->second - Clock::Current().UnscaledTime());
  }
  void End(const Key& key) { until_.erase(key); }

 private:
  std::map<Key, double> until_;
  size_t roomFor_ = 64;
};
