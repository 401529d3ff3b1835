#include "engine/EvenClock.h"

#include <gtest/gtest.h>

namespace {

// What the machine's clock is off by, from these minutes after the start, and by how much the server's is
// then.
struct Case {
  std::string_view name;
  struct {
    std::chrono::seconds from, machine, server;
  } steps[4];
};

constexpr Case kCases[] = {
    {"wrong at the start", {{0s, 3h, 3h}, {9min, 0s, 0s}, {20min, 0s, 0s}}},
    {"wrong for a moment", {{0s, 0s, 0s}, {20min, -72h, 0s}, {21min, 0s, 0s}, {60min, 0s, 0s}}},
    {"put right for good", {{0s, 3h, 3h}, {20min, 0s, 3h}, {34min, 0s, 3h}, {36min, 0s, 0s}}},
    {"wrong again and again", {{0s, 0s, 0s}, {20min, 1h, 0s}, {34min, 5h, 0s}, {36min, 5h, 5h}}},
    {"small corrections", {{0s, 0s, 0s}, {20min, 2s, 2s}, {21min, 1s, 1s}, {22min, 3s, 3s}}},
};

}  // namespace

TEST(EvenClock, FollowsTheMachinesOnceItHasSettled) {
  constexpr UtcTime kBoot = std::chrono::sys_days(std::chrono::December / 25 / 2026);
  for (const Case& each : kCases) {
    EvenClock clock(0s, kBoot + each.steps[0].machine);
    EvenClock::Uptime now = 0s;
    std::chrono::seconds machine = each.steps[0].machine;
    const auto goOn = [&](std::chrono::seconds until) {
      for (; now < until; now += 1s) {
        const UtcTime before = clock.At(now);
        clock.Follow(now, kBoot + now + machine);
        const UtcTime::duration jump = clock.At(now) - before;
        EXPECT_TRUE(jump >= 0s || jump < -2s) << each.name << ": a small correction turns no time back";
      }
    };
    for (const auto& step : each.steps) {
      goOn(step.from);
      machine = step.machine;
      goOn(step.from + 10s);
      const UtcTime::duration ahead = clock.At(now) - (kBoot + now);
      EXPECT_EQ(ahead, step.server) << each.name << " after " << step.from.count() << " s";
      EXPECT_EQ(clock.MachineAhead(), machine - step.server) << each.name;
    }
  }
}
