// What burns on its way: the dragon's fire, the hell-fire missile, the riders' cold fire.
#pragma once

#include "game/sea/effects/ShotLook.h"

struct FireFx {
  static const ShotLook& Dragon();
  static const ShotLook& HellFire();
  static const ShotLook& Riders();
  // From a dragon's mouth, a moment of it. `ahead` has length 1.
  static void Breath(Particles& particles, Vec2 mouth, float height, Vec2 ahead, float seconds);
  // Circles a ship that the riders' fire slows, a moment of it.
  static void Swirl(Particles& particles, const Object& ship, double time, float seconds);
};
