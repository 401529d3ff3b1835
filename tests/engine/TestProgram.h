#pragma once

#include "base/AtomicFileUtility.h"
#include "base/Random.h"
#include "engine/Clock.h"
#include "engine/HttpClient.h"
#include "engine/Physics.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Resources.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "engine/Workers.h"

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
