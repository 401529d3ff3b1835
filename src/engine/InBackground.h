// Work on another thread that a routine waits for, such as files that are read:
//
//   const Later<bool> done = InBackground([file] { return std::filesystem::remove(file); });
//   co_await done;
//
// A clock that is turned by hand stands still meanwhile, so that tests see the same each time.
#pragma once

#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Workers.h"

template <class Work>
auto InBackground(Work work) {
  Program& program = Program::Current();
  auto later = program.workers.Run(std::move(work));
  if (program.clock.IsTurnedByHand()) {
    try {
      later.Wait();
    } catch (...) {  // whoever takes the answer hears of it
    }
  }
  return later;
}
