// The day in which a captain's logins and daily missions count: today. Load tests play through other days
// with their bots; no clock turns for that, and nobody else notices.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/Time.h"

class Object;

class CaptainsDay {
 public:
  explicit CaptainsDay(const Object& ship);
  UtcTime date() const { return date_; }
  // As GameCalendar has it. The days of a test come in any order.
  bool HasTurned(std::string_view saved, std::string_view present) const;

  // From now on, for that bot.
  static void PlayIn(UtcTime date, int32_t account);

 private:
  UtcTime date_;
  bool isPlayed_ = false;
};
