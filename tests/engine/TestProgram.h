#pragma once

#include "engine/Program.h"

// A program without a disk whose time the test turns.
struct TestProgram : Program {
  TestProgram() : Program({}) { clock.TurnByHand(FromUnixSeconds(1'766'000'000)); }
  void Frames(int count, double step = 0.1) {
    for (int i = 0; i < count; ++i) {
      clock.Advance(step);
      RunFrame();
    }
  }
};
