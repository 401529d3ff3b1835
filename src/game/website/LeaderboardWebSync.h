// Shows the operator's website the best captains and guilds, every 5 minutes.
#pragma once

#include "engine/Component.h"
#include "engine/Routine.h"

class LeaderboardWebSync : public Component {
 public:
  void OnStart() override;

 private:
  Routine Tell();
};
