// When the server restarts each day. The game's day begins at the same time.
#pragma once

#include "engine/Component.h"

class ServerRestartManager : public Component {
 public:
  int restartHourUtc = 9;
  int restartMinuteUtc = 0;
};
