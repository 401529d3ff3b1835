// The game's day, by which everything counts that happens once a day, a week or a month. It begins at the
// server's daily restart, not at midnight.
#pragma once

#include <string>

#include "base/Time.h"

class PlayerLoginBonusOnline {
 public:
  // Midnight of the date that the game has at `moment`.
  static UtcTime GameDate(UtcTime moment);
  static UtcTime GameDate(UtcTime moment, int restartHourUtc, int restartMinuteUtc);
  static std::string DayKey(UtcTime gameDate);    // 2026-12-22
  static std::string MonthKey(UtcTime gameDate);  // 2026-12
};
