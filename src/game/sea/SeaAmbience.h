// What a captain at sea hears all the time, at the volume the player chose.
#pragma once

#include "engine/Routine.h"

class SeaAmbience : public Component {
 public:
  static void Start(Program& program);

  void OnStart() override { Play(); }

 private:
  Routine Play();
};
