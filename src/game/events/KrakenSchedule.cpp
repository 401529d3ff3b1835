#include "game/events/KrakenSchedule.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "base/TextFile.h"

namespace {

using Map = KrakenSchedule::Map;
constexpr std::string_view kMoment = "yyyy-MM-dd HH:mm:ss", kKeyDay = "yyyyMMdd";

template <class Item>
std::string Joined(const std::vector<Item>& items, const std::function<std::string(const Item&)>& text) {
  std::string all;
  for (const Item& item : items) all += (all.empty() ? "" : ",") + text(item);
  return all;
}

std::vector<std::string> Words(std::string_view text) {
  std::string spaced(text);
  std::ranges::replace_if(
      spaced, [](char sign) { return sign == ',' || sign == ';'; }, ' ');
  std::vector<std::string> words;
  for (const std::string_view word : Split(spaced, ' ')) {
    if (!word.empty()) words.emplace_back(word);
  }
  return words;
}

// Each word is two numbers with one of these signs between them. Nothing when `parse` refuses any.
template <class Item>
std::optional<std::vector<Item>> ParseAll(
    std::string_view text, char sign, char otherSign,
    const std::function<std::optional<Item>(const std::vector<std::string_view>&)>& parse) {
  std::vector<Item> items;
  for (std::string& word : Words(text)) {
    std::ranges::replace(word, otherSign, sign);
    const auto item = parse(Split(word, sign));
    if (!item) return std::nullopt;
    items.push_back(*item);
  }
  if (items.empty()) return std::nullopt;
  return items;
}

std::optional<int32_t> ParseWithin(std::string_view text, int32_t least, int32_t most) {
  const auto number = ParseInt(text);
  return number && *number >= least && *number <= most ? number : std::nullopt;
}

}  // namespace

// ---- When

std::string KrakenDays::EventKey() const {
  return FormatTime(first, kKeyDay) + "-" + FormatTime(last, kKeyDay);
}

KrakenDays KrakenDays::FromEventKey(std::string_view key) {
  const size_t sign = std::min(key.find('-'), key.size());
  const auto first = ParseTime(key.substr(0, sign), kKeyDay),
             last = ParseTime(key.substr(std::min(sign + 1, key.size())), kKeyDay);
  if (!first || !last) return {};
  return {std::chrono::floor<std::chrono::days>(*first), std::chrono::floor<std::chrono::days>(*last)};
}

// The rotation runs on across the days.
std::vector<KrakenSchedule::Surfacing> KrakenSchedule::TimesOn(Day day) const {
  std::vector<Surfacing> times;
  if (maps.empty()) return times;
  const auto daysBefore = static_cast<size_t>(std::max((day - startDay).count(), 0L));
  for (size_t i = 0; i < timesMin.size(); ++i) {
    const UtcTime at = UtcTime(day) - kAhead + std::chrono::minutes(timesMin[i]);
    times.push_back({at, maps[(daysBefore * timesMin.size() + i) % maps.size()]});
  }
  return times;
}

Map KrakenSchedule::NextMapAfter(Map map) const {
  const auto found = std::ranges::find(maps, map);
  return found == maps.end() || found + 1 == maps.end() ? maps.front() : found[1];
}

std::optional<KrakenSchedule::Surfacing> KrakenSchedule::NextSpawn(UtcTime now, bool isAtSea) const {
  if (!active || maps.empty() || IsOver(now)) return std::nullopt;
  // Staff may have shortened the event since.
  const auto waiting = pending && !IsOver(pending->at) ? pending : std::nullopt;
  if (alwaysOn) {
    if (waiting || isAtSea) return waiting;
    return Surfacing{std::max(now, UtcTime(startDay) - kAhead), maps.front()};
  }
  if (timesMin.empty()) return std::nullopt;
  for (Day day = std::max(DayOf(now), startDay); day <= endDay; day += std::chrono::days(1)) {
    for (const Surfacing& next : TimesOn(day)) {
      if (next.at > now) return waiting && waiting->at <= next.at ? waiting : next;
    }
  }
  return waiting;
}

// ---- As text

std::string KrakenSchedule::MapText(Map map) {
  return Format("{0}/{1}", map.mapNumber, map.mapLayer);
}
std::string KrakenSchedule::MapsText() const {
  return Joined<Map>(maps, MapText);
}
std::string KrakenSchedule::TimesText() const {
  return Joined<int32_t>(timesMin,
                         [](int32_t time) { return Format("{0:D2}:{1:D2}", time / 60, time % 60); });
}

std::optional<KrakenSchedule::Day> KrakenSchedule::TryParseDay(std::string_view text) {
  for (const std::string_view form : {"yyyy-MM-dd", "dd.MM.yyyy", "d.M.yyyy"}) {
    if (const auto day = ParseTime(Trim(text), form)) return std::chrono::floor<std::chrono::days>(*day);
  }
  return std::nullopt;
}

std::optional<std::vector<int32_t>> KrakenSchedule::TryParseTimes(std::string_view text) {
  auto times = ParseAll<int32_t>(text, ':', '.', [](const auto& parts) -> std::optional<int32_t> {
    const auto hour = ParseWithin(parts[0], 0, 23),
               minute = parts.size() > 1 ? ParseWithin(parts[1], 0, 59) : std::optional(0);
    if (!hour || !minute) return std::nullopt;
    return *hour * 60 + *minute;
  });
  if (times) std::ranges::sort(*times);
  return times;
}

std::optional<std::vector<Map>> KrakenSchedule::TryParseMaps(std::string_view text) {
  return ParseAll<Map>(text, '/', '-', [](const auto& parts) -> std::optional<Map> {
    if (parts.size() != 2) return std::nullopt;
    const auto number = ParseWithin(parts[0], 1, INT32_MAX), layer = ParseWithin(parts[1], 1, INT32_MAX);
    if (!number || !layer) return std::nullopt;
    return Map{*number, *layer};
  });
}

// ---- The file

std::string KrakenSchedule::Write(const KrakenSchedule& schedule) {
  const auto onOff = [](bool isOn) { return isOn ? "on" : "off"; };
  std::string text = Format(
      "active = {0}\nstart = {1}\nend = {2}\ntimes = {3}\nmaps = {4}\nhp = {5}\nrespawn = {6}\nalways = "
      "{7}\n",
      onOff(schedule.active), Text(schedule.startDay, "yyyy-MM-dd"), Text(schedule.endDay, "yyyy-MM-dd"),
      schedule.TimesText(), schedule.MapsText(), schedule.hpMultiplier, schedule.respawnMinutes,
      onOff(schedule.alwaysOn));
  if (const auto& pending = schedule.pending)
    text += Format("pending = {0} {1}\n", Text(pending->at, kMoment), MapText(pending->map));
  return text;
}

KrakenSchedule KrakenSchedule::Read(const std::string& text) {
  KrakenSchedule schedule;
  size_t known = 0;
  for (const std::string_view raw : Split(text, '\n')) {
    const std::string_view line = WithoutComment(raw);
    const auto refuse = [line] {
      if (!line.empty()) LogWarning("[Kraken] kraken_event.txt: '{}' satırı anlaşılmadı, atlandı.", line);
    };
    const auto take = [&refuse](auto& setting, const auto& value) {
      if (value)
        setting = *value;
      else
        refuse();
    };
    const size_t sign = line.find('=');
    if (sign == line.npos || sign == 0) {
      refuse();
      continue;
    }
    const std::string key = ToLower(Trim(line.substr(0, sign)));
    const std::string_view value = Trim(line.substr(sign + 1));
    ++known;
    if (key == "active") {
      schedule.active = ToLower(value) != "off";
    } else if (key == "start") {
      take(schedule.startDay, TryParseDay(value));
    } else if (key == "end") {
      take(schedule.endDay, TryParseDay(value));
    } else if (key == "times") {
      take(schedule.timesMin, TryParseTimes(value));
    } else if (key == "maps") {
      take(schedule.maps, TryParseMaps(value));
    } else if (key == "hp") {
      const auto factor = ParseFloat(value);
      const bool isFactor = factor && *factor > 0;
      schedule.hpMultiplier = isFactor ? *factor : 1;
      if (!isFactor) refuse();
    } else if (key == "respawn") {
      take(schedule.respawnMinutes, ParseWithin(value, 0, INT32_MAX));
    } else if (key == "always") {
      schedule.alwaysOn = ToLower(value) != "off";
    } else if (key == "pending") {
      const size_t blank = std::min(value.rfind(' '), value.size());
      const auto at = ParseTime(value.substr(0, blank), kMoment, TimeZone::Fixed(kAhead));
      const auto map = TryParseMaps(value.substr(blank));
      if (at && map)
        schedule.pending = Surfacing{*at, map->front()};
      else
        refuse();
    } else {
      --known;
      refuse();
    }
  }
  if (schedule.endDay < schedule.startDay)
    LogWarning("[Kraken] kraken_event.txt: son gün ilk günden önce, Kraken hiç gelmez.");
  // One that was cut off. Somebody's own may have fewer lines, but ends with one.
  constexpr size_t kLeast = 8;
  if (known == 0 || (known < kLeast && !text.ends_with('\n')))
    throw std::runtime_error("it is no whole list of settings");
  return schedule;
}
