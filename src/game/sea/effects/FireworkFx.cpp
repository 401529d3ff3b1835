#include "game/sea/effects/FireworkFx.h"

#include <array>

namespace {

using Burst = ShotLook::Burst;
using Light = ShotLook::Light;
using Trail = ShotLook::Trail;

constexpr Color kColors[] = {{0.9f, 0.95f, 1, 1}, {1, 0.55f, 0.62f, 1}, {1, 0.8f, 0.35f, 1},
                             {1, 0.4f, 0.92f, 1}, {0.5f, 0.65f, 1, 1},  {0.35f, 1, 0.5f, 1},
                             {1, 0.25f, 0.22f, 1}};
constexpr Color kWarm = {1, 0.92f, 0.7f, 1};

constexpr ParticleKind Star(ParticleKind::Range size, ParticleKind::Range life, float speed, Color color) {
  return {.picture = Mote::Star,
          .life = life,
          .size = size,
          .endSize = 0.35f,
          .speed = speed,
          .angle = {0, 6.28f},
          .color = color,
          .otherColor = color,
          .spin = {-4, 4}};
}

constexpr std::array<Light, 2> LightsOf(Color color) {
  return {{{color.WithAlpha(0.6f), 0.55f}, {{1, 1, 1, 1}, 0.2f}}};
}

constexpr std::array<Trail, 3> TrailOf(Color color) {
  return {{{Star({0.6f}, {0.05f}, 0, color), {.second = 40}},  // the rocket itself
           {Star({0.2f, 0.3f}, {0.35f, 0.55f}, 0.35f, color), {.unit = 9}},
           {Star({0.14f}, {0.25f, 0.35f}, 0.6f, kWarm), {.unit = 4}}}};
}

constexpr std::array<Burst, 6> LandingOf(Color color) {
  ParticleKind out = Star({0.6f, 0.9f}, {0.9f, 1.25f}, 3, color);
  out.height = 0.5f;
  out.rise = {-0.6f, 1.9f};
  out.gravity = 0.9f;
  ParticleKind inner = out;
  inner.speed = 1.1f;
  inner.size = {0.5f};
  inner.color = inner.otherColor = {1, 0.95f, 0.85f, 1};
  ParticleKind glitter = Star({0.35f, 0.5f}, {0.12f, 0.22f}, 0.15f, Mix(color, {1, 1, 1, 1}, 0.5f));
  glitter.otherColor = kWarm;
  glitter.scatter = 1.3f;
  glitter.height = 0.7f;
  ParticleKind flash = Star({1.5f}, {0.22f}, 0, {1, 1, 1, 1});
  flash.height = 0.5f;
  return {{{flash}, {out, 22}, {inner, 8}, {glitter, 7, 0.4f}, {glitter, 7, 0.65f}, {glitter, 6, 0.9f}}};
}

// The same for each colour.
template <class Make>
constexpr auto ForEachColor(const Make& make) {
  std::array<decltype(make(kColors[0])), std::size(kColors)> made{};
  for (size_t i = 0; i < made.size(); ++i) made[i] = make(kColors[i]);
  return made;
}
constexpr auto kLights = ForEachColor(LightsOf);
constexpr auto kTrails = ForEachColor(TrailOf);
constexpr auto kLandings = ForEachColor(LandingOf);
constexpr auto kRockets = [] {
  std::array<ShotLook, std::size(kColors)> looks{};
  for (size_t i = 0; i < looks.size(); ++i)
    looks[i] = {.lights = kLights[i], .trail = kTrails[i], .landing = kLandings[i], .furtherShots = 0.5f};
  return looks;
}();

}  // namespace

const ShotLook& FireworkFx::Look(int shot) {
  return kRockets[static_cast<size_t>(shot) % kRockets.size()];
}
