#include "game/progression/SeasonLeague.h"

#include <algorithm>

#include "engine/Clock.h"

UtcTime SeasonLeague::StartOf(int32_t season) {
  return season < 12 ? UtcTime() : *FromCalendar({.year = season / 12, .month = season % 12 + 1});
}

const SeasonLeague::Tier* SeasonLeague::RewardFor(int32_t place, int64_t score) {
  const auto* tier = std::ranges::find_if(
      Tiers, [place](const Tier& each) { return place >= each.fromPlace && place <= each.toPlace; });
  return score < MinScore || tier == Tiers.end() ? nullptr : tier;
}

int32_t SeasonLeague::At(UtcTime moment) {
  const CalendarTime date = ToCalendar(moment);
  return date.year * 12 + date.month - 1;
}

int32_t SeasonLeague::Current() {
  return At(Clock::Current().UtcNow());
}

std::string SeasonLeague::Id(int32_t season) {
  return season < 12 ? "" : FormatTime(StartOf(season), "yyyy-MM");
}

int32_t SeasonLeague::Parse(std::string_view id) {
  const auto start = ParseTime(id, "yyyy-MM");
  return start ? At(*start) : 0;
}

bool SeasonLeague::HasTurned(int32_t saved, int32_t current) {
  return GameCalendar::HasTurned(StartOf(saved), StartOf(current));
}

int64_t SeasonLeague::EndUnix(int32_t season) {
  return season < 12 ? 0 : ToUnixSeconds(StartOf(season + 1));
}
