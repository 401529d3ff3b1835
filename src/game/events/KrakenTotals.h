// What each captain has done to the Krakens of one event, and, once the event is over, who is how far up and
// has had his reward. "kraken_totals.txt" keeps it.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "game/events/KrakenSchedule.h"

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

  // What somebody still has to get.
  struct Prize {
    int32_t acc, rank;
    int64_t damage;
    bool operator==(const Prize&) const = default;
  };

  KrakenDays days;
  bool isEnded = false;
  bool endedLate = false;         // not when its last day did: the clock had jumped, or the server was down
  std::set<int32_t> revoked;      // accounts that had to give the ship back; kept from event to event
  std::map<int32_t, Rank> ranks;  // by account, from the end of the event on. Before: who has had his reward
  std::map<int32_t, TotalRow> totals;
  std::vector<Prize> earlier;  // of events before this one, whose captains have not come since

  void Add(int32_t acc, const std::string& name, int64_t damage);
  int64_t DamageOf(int32_t acc) const;
  // The most damage first; of equals the older account.
  std::vector<TotalRow> Sorted() const;
  // What is done from now on changes nothing.
  void End();
  // It has ended too early. Who has had his reward keeps it, and gets no other.
  void GoOn();
  void BeginAnew(KrakenDays newDays);

  std::vector<Prize> Waiting() const;
  void SetHandled(const Prize& prize);

  static KrakenTotals Read(const std::string& text);
  static std::string Write(const KrakenTotals& totals);
};
