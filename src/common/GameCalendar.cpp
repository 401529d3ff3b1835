#include "common/GameCalendar.h"

#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"

namespace {

// The latest period that anybody has asked about, and when the clock was last put back behind it.
constexpr std::string_view kLatest = "Calendar_Latest", kPutBack = "Calendar_PutBack";

UtcTime Kept(std::string_view key) {
  return FromUnixSeconds(ParseInt64(Program::Current().preferences.GetText(key)).value_or(0));
}

void Keep(std::string_view key, UtcTime moment) {
  Program::Current().preferences.SetText(key, std::to_string(ToUnixSeconds(moment)));
}

void Follow(UtcTime present) {
  const UtcTime latest = Kept(kLatest);
  if (present > latest) return Keep(kLatest, present);
  if (!GameCalendar::IsMistake(latest)) return;
  const UtcTime now = Clock::Current().UtcNow();
  LogWarning("[GameCalendar] The clock was put back by more than a day, to {}.", ToIso8601(now));
  Keep(kPutBack, now);
  Keep(kLatest, present);
}

}  // namespace

bool GameCalendar::IsMistake(UtcTime begins) {
  return begins > Clock::Current().UtcNow() + std::chrono::days(1);
}

// What was saved ahead stays as it is until the next period. Should the clock be wrong now and not then, it
// is still there when the clock is right again, and nobody has lost or had anything twice.
bool GameCalendar::HasTurned(UtcTime saved, UtcTime present) {
  if (saved == present) return false;
  Follow(present);
  return present > saved || (IsMistake(saved) && present > Kept(kPutBack));
}
