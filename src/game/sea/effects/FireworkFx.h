// Rockets that burst into coloured stars, each shot of a volley into another colour.
#pragma once

#include "game/sea/effects/ShotLook.h"

struct FireworkFx {
  static const ShotLook& Look(int shot);
};
