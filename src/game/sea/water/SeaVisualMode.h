// An older look of the moving sea: the water's own pictures show high waves, in place of the swell that lies
// over them. Ships lie still on it. It is off, and only developers turn it on.
#pragma once

#include "engine/Program.h"

class SeaVisualMode {
 public:
  // From the first scene on.
  static void Start(Program& program);

  static void UseLegacySea3D(bool on);
  // It is on, and there is a sea that shows it.
  static bool Active();
};
