// The sea, which one hears all the time from the login screen on, at the volume the player chose.
#pragma once

#include "engine/Routine.h"

class SeaAmbience : public Component {
 public:
  static void Start(Program& program);

  void OnStart() override { Play(); }

 private:
  Routine Play();
};
