// Who sees an object, and how often its smoothed fields (net/Synced.h) travel to them. Whatever else changes
// travels at the end of the tick to all.
#pragma once

#include <cstdint>

class Connection;

// With 60 ticks a second Every16th is about four times a second, which ships that sail on still follow well.
enum class Pace : uint8_t { EveryTick, Every2nd, Every4th, Every8th, Every16th };

constexpr int kPaces = 5;
constexpr uint32_t kMostTicksBetween = 16;
constexpr uint32_t TicksBetween(Pace pace) {
  return uint32_t{1} << static_cast<int>(pace);
}

struct Observer {
  Connection* connection;
  Pace pace = Pace::EveryTick;
  bool operator==(const Observer&) const = default;
};
