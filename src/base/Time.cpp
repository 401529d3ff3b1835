#include "base/Time.h"

#include <ctime>

#include "base/Format.h"

namespace {

constexpr int64_t kTicksAtUnixEpoch = 621'355'968'000'000'000;
constexpr int kFractionDigits = 7;

// Visits a form piece by piece: runs of one letter of "yMdHmsf" with their length, and single signs.
template <class Field, class Sign>
bool WalkForm(std::string_view form, Field field, Sign sign) {
  for (size_t at = 0; at < form.size();) {
    const char letter = form[at];
    if (std::string_view("yMdHmsf").find(letter) == std::string_view::npos) {
      if (!sign(letter)) return false;
      ++at;
      continue;
    }
    size_t end = at;
    while (end < form.size() && form[end] == letter) ++end;
    if (!field(letter, static_cast<int>(end - at))) return false;
    at = end;
  }
  return true;
}

}  // namespace

std::chrono::seconds TimeZone::Offset(UtcTime moment) const {
  if (!machine_) return ahead_;
  const std::time_t seconds = ToUnixSeconds(moment);
  std::tm local{};
  localtime_r(&seconds, &local);
  return std::chrono::seconds(local.tm_gmtoff);
}

CalendarTime ToCalendar(UtcTime moment, TimeZone zone) {
  using namespace std::chrono;
  const UtcTime local = moment + zone.Offset(moment);
  const auto day = floor<days>(local);
  const year_month_day date(day);
  const hh_mm_ss time(local - day);
  return {.year = static_cast<int>(date.year()),
          .month = static_cast<int>(static_cast<unsigned>(date.month())),
          .day = static_cast<int>(static_cast<unsigned>(date.day())),
          .hour = static_cast<int>(time.hours().count()),
          .minute = static_cast<int>(time.minutes().count()),
          .second = static_cast<int>(time.seconds().count()),
          .weekday = static_cast<int>(weekday(day).c_encoding()),
          .fraction = time.subseconds().count()};
}

std::optional<UtcTime> FromCalendar(const CalendarTime& time, TimeZone zone) {
  using namespace std::chrono;
  const year_month_day date(year(time.year), month(static_cast<unsigned>(time.month)),
                            day(static_cast<unsigned>(time.day)));
  if (!date.ok() || time.hour < 0 || time.hour > 23 || time.minute < 0 || time.minute > 59 ||
      time.second < 0 || time.second > 59) {
    return std::nullopt;
  }
  const UtcTime local = sys_days(date) + hours(time.hour) + minutes(time.minute) + seconds(time.second) +
                        UtcTime::duration(time.fraction);
  // The offset of a local time is that of its moment, which the first guess finds but for one hour a year.
  const UtcTime guess = local - zone.Offset(local);
  return local - zone.Offset(guess);
}

std::string FormatTime(UtcTime moment, std::string_view form, TimeZone zone) {
  const CalendarTime time = ToCalendar(moment, zone);
  std::string text;
  WalkForm(
      form,
      [&](char letter, int length) {
        const int64_t value = letter == 'y'   ? time.year
                              : letter == 'M' ? time.month
                              : letter == 'd' ? time.day
                              : letter == 'H' ? time.hour
                              : letter == 'm' ? time.minute
                              : letter == 's' ? time.second
                                              : time.fraction;
        text += FormatNumber(value, "D" + std::to_string(length));
        return true;
      },
      [&](char sign) {
        text += sign;
        return true;
      });
  return text;
}

std::optional<UtcTime> ParseTime(std::string_view text, std::string_view form, TimeZone zone) {
  CalendarTime time;
  size_t at = 0;
  const auto digits = [&](int least, int most) -> int64_t {
    int64_t value = 0;
    int count = 0;
    for (; count < most && at < text.size() && text[at] >= '0' && text[at] <= '9'; ++count, ++at) {
      value = value * 10 + (text[at] - '0');
    }
    return count < least ? -1 : value;
  };
  const bool matches = WalkForm(
      form,
      [&](char letter, int length) {
        // A single letter stands for one or two digits.
        const int64_t value = digits(length, length == 1 ? 2 : length);
        if (value < 0) return false;
        if (letter == 'f') {
          time.fraction = value;
          for (int i = length; i < kFractionDigits; ++i) time.fraction *= 10;
          return true;
        }
        (letter == 'y'   ? time.year
         : letter == 'M' ? time.month
         : letter == 'd' ? time.day
         : letter == 'H' ? time.hour
         : letter == 'm' ? time.minute
                         : time.second) = static_cast<int>(value);
        return true;
      },
      [&](char sign) { return at < text.size() && text[at++] == sign; });
  if (!matches || at != text.size()) return std::nullopt;
  return FromCalendar(time, zone);
}

std::string ToIso8601(UtcTime moment) {
  return FormatTime(moment, "yyyy-MM-ddTHH:mm:ss.fffffffZ");
}

int64_t ToUnixSeconds(UtcTime moment) {
  return std::chrono::floor<std::chrono::seconds>(moment).time_since_epoch().count();
}
int64_t ToUnixMilliseconds(UtcTime moment) {
  return std::chrono::floor<std::chrono::milliseconds>(moment).time_since_epoch().count();
}
UtcTime FromUnixSeconds(int64_t seconds) {
  return UtcTime(std::chrono::seconds(seconds));
}
UtcTime FromUnixMilliseconds(int64_t milliseconds) {
  return UtcTime(std::chrono::milliseconds(milliseconds));
}
int64_t ToTicks(UtcTime moment) {
  return moment.time_since_epoch().count() + kTicksAtUnixEpoch;
}
UtcTime FromTicks(int64_t ticks) {
  return UtcTime(UtcTime::duration(ticks - kTicksAtUnixEpoch));
}

UtcTime SystemUtcNow() {
  return std::chrono::time_point_cast<UtcTime::duration>(std::chrono::system_clock::now());
}
