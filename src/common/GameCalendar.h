// The game's day, and whether another day, week or month has begun for who counts by it.
//
// The day begins at the server's daily restart, not at midnight. Who counts by a period keeps the one that he
// has had last, and asks here whether another has begun since: the machine's clock may be wrong for a while.
// Periods only go forward: a clock that is put back brings none again. One that begins later than any that
// has come since the clock was put back was saved under a wrong one: it counts as the one in which the clock
// was put right, and the next one begins as usual.
#pragma once

#include <string>
#include <string_view>

#include "base/Time.h"

class GameCalendar {
 public:
  // ---- The game's day. A date is its midnight
  static UtcTime Today();
  static UtcTime DateAt(UtcTime moment);
  static UtcTime DateAt(UtcTime moment, std::chrono::minutes dayBegins);
  // The time of day at which it begins. ServerRestartManager says so before anything loads.
  static void BeginDaysAt(std::chrono::minutes time);

  // As accounts and records keep them.
  static std::string DayKey(UtcTime date);    // 2026-12-22
  static std::string MonthKey(UtcTime date);  // 2026-12
  static std::string TodayKey() { return DayKey(Today()); }

  // ---- On a server: what was saved, and what is now
  // By the keys of two days, weeks or months.
  static bool HasTurned(std::string_view saved, std::string_view present);
  // For periods of any other kind: the moments at which they begin. The present one has begun.
  static bool HasTurned(UtcTime saved, UtcTime present);
  // Whether another day has begun since the one of that date.
  static bool IsOver(UtcTime date);
  // Often, so that none is missed in which nobody asked for anything.
  static void Follow();
  // Whether what begins then can only come from a wrong clock.
  static bool IsMistake(UtcTime begins);
};
