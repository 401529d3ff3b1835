// What each captain has done to the Krakens of one event, and, once the event is over, who is how far up and
// has had his reward. "kraken_totals.txt" keeps it.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

struct KrakenTotals {
  struct TotalRow {
    int32_t acc = 0;
    std::string name;  // as it was last seen
    int64_t damage = 0;
  };
  struct Rank {
    int32_t rank;  // from 1
    bool isHandled = false;
  };

  std::string event;  // the schedule's EventKey
  bool isEnded = false;
  std::set<int32_t> revoked;      // accounts that had to give the ship back; kept from event to event
  std::map<int32_t, Rank> ranks;  // by account, from the end of the event on
  std::map<int32_t, TotalRow> totals;

  void Add(int32_t acc, const std::string& name, int64_t damage);
  int64_t DamageOf(int32_t acc) const;
  // The most damage first; of equals the older account.
  std::vector<TotalRow> Sorted() const;
  // For good: what is done from now on changes nothing.
  void End();
  void BeginAnew(std::string newEvent);

  static KrakenTotals Read(const std::string& text);
  static std::string Write(const KrakenTotals& totals);
};
