#include "game/progression/PlayerLoginBonusOnline.h"
#include "engine/Scene.h"
#include "game/server/ServerRestartManager.h"

UtcTime PlayerLoginBonusOnline::GameDate(UtcTime moment) {
  const auto* restarts = Scene::Current().First<ServerRestartManager>();
  return restarts ? GameDate(moment, restarts->restartHourUtc, restarts->restartMinuteUtc)
                  : GameDate(moment, 9, 0);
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
