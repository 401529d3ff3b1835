// The looks of bomb shells: what they leave behind on their way, and what they burst into.
#pragma once

#include "common/content/AmmoDefinition.h"
#include "game/sea/effects/ShotLook.h"

struct BombShellFx {
  static const ShotLook& Look(BombShellStyle style);
};
