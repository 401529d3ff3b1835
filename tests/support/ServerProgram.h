#pragma once

#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"

// A server's program with a folder of its own, whose time the test turns.
struct ServerProgram : Program {
  explicit ServerProgram(const Path& data, std::vector<std::string> words = {})
      : Program({.commandLine = std::move(words), .dataFolder = data, .showsInterface = false}) {
    clock.TurnByHand(*FromCalendar({.year = 2026, .month = 6, .day = 15, .hour = 12}));
  }
  void Run(double seconds) {
    for (double left = seconds; left > 1e-9; left -= kStep) {
      clock.Advance(kStep);
      RunFrame();
    }
  }
  static constexpr double kStep = 0.1;
};
