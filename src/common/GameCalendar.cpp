#include "common/GameCalendar.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"

namespace {

struct DayBegins {
  std::chrono::minutes time = std::chrono::hours(9);
};
const ProgramLocal<DayBegins> dayBegins;

// The latest hour or period that has come, and when the clock was last put back behind it.
constexpr std::string_view kLatest = "Calendar_Latest", kPutBack = "Calendar_PutBack";

UtcTime Kept(std::string_view key) {
  return FromUnixSeconds(ParseInt64(Program::Current().preferences.GetText(key)).value_or(0));
}

void Keep(std::string_view key, UtcTime moment) {
  Program::Current().preferences.SetText(key, std::to_string(ToUnixSeconds(moment)));
}

void Remember(UtcTime present) {
  const UtcTime latest = Kept(kLatest);
  if (present > latest) return Keep(kLatest, present);
  if (!GameCalendar::IsMistake(latest)) return;
  const UtcTime now = Clock::Current().UtcNow();
  LogWarning("[GameCalendar] The clock was put back by more than a day, to {}.", ToIso8601(now));
  Keep(kPutBack, now);
  Keep(kLatest, present);
}

}  // namespace

// ---- The game's day

UtcTime GameCalendar::Today() {
  return DateAt(Clock::Current().UtcNow());
}

UtcTime GameCalendar::DateAt(UtcTime moment) {
  return DateAt(moment, dayBegins->time);
}

UtcTime GameCalendar::DateAt(UtcTime moment, std::chrono::minutes begin) {
  return std::chrono::floor<std::chrono::days>(moment - begin);
}

void GameCalendar::BeginDaysAt(std::chrono::minutes time) {
  dayBegins->time = time;
}

std::string GameCalendar::DayKey(UtcTime date) {
  return FormatTime(date, "yyyy-MM-dd");
}

std::string GameCalendar::MonthKey(UtcTime date) {
  return FormatTime(date, "yyyy-MM");
}

// ---- Whether another has begun

void GameCalendar::Follow() {
  Remember(std::chrono::floor<std::chrono::hours>(Clock::Current().UtcNow()));
}

bool GameCalendar::IsMistake(UtcTime begins) {
  return begins > Clock::Current().UtcNow() + std::chrono::days(1);
}

// What was saved ahead stays as it is until the next period. Should the clock be wrong now and not then, it
// is still there when the clock is right again, and nobody has lost anything.
bool GameCalendar::HasTurned(UtcTime saved, UtcTime present) {
  if (saved == present) return false;
  Remember(present);
  // A clock that is behind, and passes the restart hour like that, brings no second day.
  constexpr auto kUntilItIsRight = std::chrono::hours(2);
  return present > saved || (saved > Kept(kLatest) && present > Kept(kPutBack) + kUntilItIsRight);
}

bool GameCalendar::HasTurned(std::string_view saved, std::string_view present) {
  if (saved == present) return false;
  const auto read = [](std::string_view key) {
    return ParseTime(key, key.size() > std::string_view("yyyy-MM").size() ? "yyyy-MM-dd" : "yyyy-MM");
  };
  const auto last = read(saved);
  return !last || HasTurned(*last + dayBegins->time, *read(present) + dayBegins->time);
}

bool GameCalendar::IsOver(UtcTime date) {
  return HasTurned(date + dayBegins->time, Today() + dayBegins->time);
}
