#include "game/progression/PlayerLoginBonusOnline.h"
#include "common/GameCalendar.h"
#include "engine/Scene.h"
#include "game/server/ServerRestartManager.h"

namespace {

// Hour and minute.
std::pair<int, int> RestartTime() {
  const auto* restarts = Scene::Current().First<ServerRestartManager>();
  return restarts ? std::pair(restarts->restartHourUtc, restarts->restartMinuteUtc) : std::pair(9, 0);
}

}  // namespace

UtcTime PlayerLoginBonusOnline::GameDate(UtcTime moment) {
  const auto [hour, minute] = RestartTime();
  return GameDate(moment, hour, minute);
}

UtcTime PlayerLoginBonusOnline::GameDate(UtcTime moment, int restartHourUtc, int restartMinuteUtc) {
  const UtcTime sinceRestart =
      moment - std::chrono::hours(restartHourUtc) - std::chrono::minutes(restartMinuteUtc);
  return std::chrono::floor<std::chrono::days>(sinceRestart);
}

std::string PlayerLoginBonusOnline::DayKey(UtcTime gameDate) {
  return FormatTime(gameDate, "yyyy-MM-dd");
}

std::string PlayerLoginBonusOnline::MonthKey(UtcTime gameDate) {
  return FormatTime(gameDate, "yyyy-MM");
}

bool PlayerLoginBonusOnline::HasTurned(std::string_view saved, std::string_view present) {
  if (saved == present) return false;
  const auto read = [](std::string_view key) {
    return ParseTime(key, key.size() > std::string_view("yyyy-MM").size() ? "yyyy-MM-dd" : "yyyy-MM");
  };
  const auto last = read(saved);
  return !last || HasTurned(*last, *read(present));
}

bool PlayerLoginBonusOnline::HasTurned(UtcTime savedDate, UtcTime presentDate) {
  const auto [hour, minute] = RestartTime();
  const auto afterMidnight = std::chrono::hours(hour) + std::chrono::minutes(minute);
  return GameCalendar::HasTurned(savedDate + afterMidnight, presentDate + afterMidnight);
}
