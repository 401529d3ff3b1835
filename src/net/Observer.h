// Who sees an object, and how often its smoothed fields (net/Synced.h) travel to them. Whatever else changes
// travels at the end of the tick to all.
#pragma once

#include <cstdint>

class Connection;

// With 60 ticks a second Every32nd is about twice a second.
enum class Pace : uint8_t { EveryTick, Every2nd, Every4th, Every8th, Every16th, Every32nd };

constexpr int kPaces = 6;
constexpr uint32_t kMostTicksBetween = 32;
constexpr uint32_t TicksBetween(Pace pace) {
  return uint32_t{1} << static_cast<int>(pace);
}

struct Observer {
  Connection* connection;
  Pace pace = Pace::EveryTick;
  bool operator==(const Observer&) const = default;
};
