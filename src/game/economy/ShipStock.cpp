#include "game/economy/ShipStock.h"

#include <algorithm>

#include "base/Numbers.h"
#include "common/saving/ActivityLog.h"

int32_t ShipStock::CountOf(const Counts& counts, const std::string& id) {
  const int32_t* count = counts.Find(id);
  return count ? *count : 0;
}

void ShipStock::Add(const std::string& id, std::string_view displayName, int32_t amount, Caller caller) {
  if (amount > 0) Store(id, displayName, SaturatingAdd(CountOf(counts_, id), amount), caller);
}

int32_t ShipStock::Remove(const std::string& id, std::string_view displayName, int32_t amount,
                          Caller caller) {
  const int32_t before = CountOf(counts_, id), removed = std::clamp(amount, 0, before);
  if (removed > 0) Store(id, displayName, before - removed, caller);
  return removed;
}

void ShipStock::Store(const std::string& id, std::string_view displayName, int32_t count, Caller caller) {
  const int64_t change = int64_t{count} - CountOf(counts_, id);
  if (count > 0)
    counts_.Set(id, count);
  else
    counts_.Remove(id);
  ActivityLog::Item(&owner_, 0, type_, id, displayName, change, count, caller);
}
