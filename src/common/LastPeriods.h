// What somebody has done in his last weeks or months, by their keys: "2026-12". The clock may be wrong for a
// while and show another one. So what was done stays with its period, and is there again whenever the clock
// shows that one: nothing is lost, and nothing had twice.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <utility>

template <class Work>
using LastPeriods = std::map<std::string, Work>;

// Puts away what was done in the period `key` when the clock shows another that he may work for, and returns
// what he has done for that one. `hasTurned` is what GameCalendar says of the two.
template <class Work>
std::optional<Work> TurnTo(const std::string& present, const std::string& key, Work done, bool hasTurned,
                           LastPeriods<Work>& last) {
  constexpr size_t kMost = 3;
  if (present == key) return std::nullopt;
  const bool isKnown = last.contains(present);
  // The earliest go first. So what comes after one that is kept, and is not there, he has never had.
  const bool isNew = hasTurned || (!last.empty() && present > last.begin()->first);
  if (!isKnown && !isNew) return std::nullopt;
  Work there = isKnown ? std::move(last.extract(present).mapped()) : Work();
  last[key] = std::move(done);
  if (last.size() > kMost) last.erase(last.begin());
  return there;
}
