// How each kind of ammunition, harpoon and thrown item looks on its way and where it lands, so that a captain
// sees what hits him. Lengths and speeds are written for a ball 0.13 wide; ProjectileVisuals enlarges them.
#pragma once

#include <span>
#include <string_view>

#include "game/sea/effects/Particles.h"

struct AmmoDefinition;

struct ShotLook {
  struct Light {
    Color color;
    float size = 0;
  };
  struct Trail {
    ParticleKind kind;
    Particles::Rate rate;
  };
  struct Burst {
    ParticleKind kind;
    float count = 1;
    float delay = 0;
  };
  const char* shell = nullptr;    // its row in the sheet of shells; none: only its lights are seen
  std::span<const Light> lights;  // around it
  std::span<const Trail> trail;   // behind it
  std::span<const Burst> landing;
  bool pointsAhead = false;   // where others tumble
  float furtherShots = 0.2f;  // of a volley burst with so much of it

  // For the so-manieth shot of a volley. Null: a cannon with unknown ammunition.
  static const ShotLook& Of(const AmmoDefinition* ammo, int shot);
  // Else the ammunition flies as a picture of its own.
  static bool IsPainted(const AmmoDefinition& ammo);
  // Nothing but a ball, in the colour that its designer gave it.
  static bool IsBall(const AmmoDefinition& ammo);
  static const ShotLook& OfHarpoon(std::string_view harpoonId);
  static const ShotLook& OfItem(std::string_view itemId);
};
