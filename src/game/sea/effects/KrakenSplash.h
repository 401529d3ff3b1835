// The water where an arm of the kraken comes up, strikes or goes down: a ring of foam, and spray.
#pragma once

#include "base/Vector.h"

class Particles;

struct KrakenSplash {
  // `radius` in units; a hit throws up more.
  static void Burst(Particles& sea, Vec2 place, float radius, bool isHit);
  // Called each frame while the arm moves in the water.
  static void Churn(Particles& sea, Vec2 place, float radius, float seconds);
};
