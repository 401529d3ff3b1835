// The castles of a captain's ship. Nobody builds any yet.
#pragma once

#include "common/content/CastleDatabase.h"
#include "engine/Object.h"

struct PlayerCastleOnline {
  static float Get(const Object&, CastleStat) { return 0; }
};
