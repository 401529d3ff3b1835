// The castles of a captain's ship. Nobody builds any yet.
#pragma once

#include "engine/Object.h"
#include "game/islands/CastleDatabase.h"

struct PlayerCastleOnline {
  static float Get(const Object&, CastleStat) { return 0; }
};
