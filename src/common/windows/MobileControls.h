// Whether the player steers with fingers: what they press is larger then.
#pragma once

#include "engine/CommandLine.h"
#include "engine/Program.h"

struct MobileControls {
  // A desktop has them only to try them out.
  static bool Enabled() { return Program::Current().commandLine.Has("-mobiletest"); }
};
