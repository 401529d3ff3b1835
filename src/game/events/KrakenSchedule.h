// When and where the Kraken surfaces, as staff have set it. Its days and times are those of the players'
// clocks, three hours ahead of UTC. "kraken_event.txt" keeps it, a setting a line; operators may write there
// while the server is down.
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Time.h"
#include "common/maps/MapGridLayout.h"

// Those of one hunt, the last one included.
struct KrakenDays {
  std::chrono::sys_days first, last;

  bool operator==(const KrakenDays&) const = default;
  // Days that end before they begin overlap none.
  bool Overlap(const KrakenDays& other) const {
    return std::max(first, other.first) <= std::min(last, other.last);
  }
  // "20261121-20261128". Other texts are read as days long past.
  std::string EventKey() const;
  static KrakenDays FromEventKey(std::string_view key);
};

struct KrakenSchedule {
  using Day = std::chrono::sys_days;
  using Map = MapGridLayout::MapId;
  struct Surfacing {
    UtcTime at;
    Map map;
  };
  static constexpr std::chrono::hours kAhead{3};

  bool active = true;  // else it comes only when staff call it
  Day startDay = std::chrono::year(2026) / 11 / 21,
      endDay = startDay + std::chrono::days(7);        // both included
  std::vector<int32_t> timesMin = {15 * 60, 21 * 60};  // minutes after midnight
  std::vector<Map> maps = {{1, 1}, {2, 1}, {3, 1}};    // one after the other
  float hpMultiplier = 1;
  int32_t respawnMinutes = 10;       // after it was sunk; 0: not before the next time
  bool alwaysOn = true;              // it is at sea all the time, and the times count for nothing
  std::optional<Surfacing> pending;  // the next one, after it was sunk

  bool IsEventDay(UtcTime now) const { return DayOf(now) >= startDay && DayOf(now) <= endDay; }
  bool IsRunning(UtcTime now) const { return active && IsEventDay(now); }
  bool IsOver(UtcTime now) const { return DayOf(now) > endDay; }
  KrakenDays Days() const { return {startDay, endDay}; }

  // The day's surfacings by the clock, in the order of `timesMin`.
  std::vector<Surfacing> TimesOn(Day day) const;
  Map NextMapAfter(Map map) const;
  // Nothing when none comes any more, or while one that never leaves is at sea.
  std::optional<Surfacing> NextSpawn(UtcTime now, bool isAtSea) const;

  std::string TimesText() const;  // 15:00,21:00
  std::string MapsText() const;   // 1/1,2/1
  static std::string MapText(Map map);
  static Day DayOf(UtcTime moment) { return std::chrono::floor<std::chrono::days>(moment + kAhead); }
  static std::string Text(UtcTime moment, std::string_view form) {
    return FormatTime(moment, form, TimeZone::Fixed(kAhead));
  }
  static std::string Text(Day day, std::string_view form) { return FormatTime(day, form); }

  // As staff write them: "2026-11-21" or "21.11.2026", "15:00 21", "1/1, 2-1". Nothing when any of it is
  // wrong.
  static std::optional<Day> TryParseDay(std::string_view text);
  static std::optional<std::vector<int32_t>> TryParseTimes(std::string_view text);
  static std::optional<std::vector<Map>> TryParseMaps(std::string_view text);

  // ---- The file. What cannot be read of it is as above
  static KrakenSchedule Read(const std::string& text);
  static std::string Write(const KrakenSchedule& schedule);
};
