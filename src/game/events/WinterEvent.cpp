#include "game/events/WinterEvent.h"

#include "engine/Clock.h"

bool WinterEvent::IsActive() {
  return IsActive(Clock::Current().UtcNow());
}

bool WinterEvent::IsActive(UtcTime time) {
  using namespace std::chrono;
  const year_month_day day(floor<days>(time + hours(3)));
  return day.month() == December || (day.month() == January && day.day() <= std::chrono::day(10));
}
