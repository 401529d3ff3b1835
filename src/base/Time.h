// The wall clock: moments in UTC, written and read in the forms that files, logs and players see.
#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

using namespace std::chrono_literals;

// 100 ns steps, the finest that any stored time knows.
using UtcTime = std::chrono::sys_time<std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>>;

class TimeZone {
 public:
  static TimeZone Utc() { return Fixed(std::chrono::minutes(0)); }
  static TimeZone Fixed(std::chrono::minutes ahead) { return TimeZone(false, ahead); }
  // As the machine is set, daylight saving included.
  static TimeZone Machine() { return TimeZone(true, {}); }

  // What is to be added to UTC at that moment.
  std::chrono::seconds Offset(UtcTime moment) const;

 private:
  TimeZone(bool machine, std::chrono::minutes ahead) : machine_(machine), ahead_(ahead) {}

  bool machine_;
  std::chrono::minutes ahead_;
};

struct CalendarTime {
  int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0;
  int weekday = 0;       // Sunday is 0
  int64_t fraction = 0;  // 100 ns steps within the second
};

CalendarTime ToCalendar(UtcTime moment, TimeZone zone = TimeZone::Utc());
// Nothing for a date or time of day that does not exist.
std::optional<UtcTime> FromCalendar(const CalendarTime& time, TimeZone zone = TimeZone::Utc());

// Forms are made of yyyy MM M dd d HH mm ss fffffff and signs: "yyyy-MM-dd HH:mm", "dd.MM.yyyy", "HHmmss".
std::string FormatTime(UtcTime moment, std::string_view form, TimeZone zone = TimeZone::Utc());
// The whole text in exactly that form, ASCII digits only, ranges checked.
std::optional<UtcTime> ParseTime(std::string_view text, std::string_view form,
                                 TimeZone zone = TimeZone::Utc());

// 2026-12-22T19:10:00.0000000Z
std::string ToIso8601(UtcTime moment);

int64_t ToUnixSeconds(UtcTime moment);
int64_t ToUnixMilliseconds(UtcTime moment);
UtcTime FromUnixSeconds(int64_t seconds);
UtcTime FromUnixMilliseconds(int64_t milliseconds);
// 100 ns steps since 0001-01-01.
int64_t ToTicks(UtcTime moment);
UtcTime FromTicks(int64_t ticks);

UtcTime SystemUtcNow();
