// What duels have brought and cost captains today, so that nobody lives on them. The day is that of UTC.
#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "common/saving/WorldRecord.h"

class DuelCounters {
 public:
  // Before anything else.
  Routine Load(Component& owner) { return today_.Load(owner); }
  bool IsLoaded() const { return today_.IsLoaded(); }

  int64_t Today(const std::string& key) const;
  void Add(const std::string& key, int64_t amount);
  // "p12_40" counts for a pair, "w40" for a captain.
  static std::string OfPair(char what, int32_t accountA, int32_t accountB);
  static std::string OfOne(char what, int32_t account);

  // In the file the date comes first, then "key <tab> count" for each.
  struct Day {
    std::string date;  // 2031-05-20
    std::map<std::string, int64_t> counts;

    static Day Read(const std::string& text);
    static std::string Write(const Day& day);
  };

 private:
  WorldRecord<Day> today_{"duel_counters.txt", {Day::Read, Day::Write}};
};
