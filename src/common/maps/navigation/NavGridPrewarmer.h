// Builds the navigation grids of all maps when a dedicated server has started, so that no captain's first
// order waits for one. Belongs into the scene of the sea.
#pragma once

#include "engine/Routine.h"

class NavGridPrewarmer : public Component {
 public:
  void OnStart() override { Prewarm(); }

 private:
  Routine Prewarm();
};
