// How each kind of ammunition looks on its way and where it lands, so that a captain sees what hits him.
#pragma once

#include <span>

#include "game/sea/Particles.h"

struct AmmoDefinition;

struct ShotLook {
  struct Plume {
    ParticleKind kind;
    float count;
  };
  Color ball = {1, 1, 1, 1};     // multiplies the iron's grey, so above 1 makes it lighter
  std::span<const Plume> trail;  // behind each ball, a second
  std::span<const Plume> landing;

  // Null: something else than a cannon has fired.
  static const ShotLook& Of(const AmmoDefinition* ammo);
};
