#include "game/sea/effects/FireFx.h"

#include <cmath>

#include "engine/Object.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "render/SpriteRenderer.h"

namespace {

using Burst = ShotLook::Burst;
using Growth = ParticleKind::Growth;
using Light = ShotLook::Light;
using Range = ParticleKind::Range;
using Shade = ParticleKind::Shade;
using Trail = ShotLook::Trail;

constexpr Shade kFire[] = {{0, {1, 0.94f, 0.6f, 1}},
                           {0.14f, {1, 0.7f, 0.25f, 0.95f}},
                           {0.55f, {0.95f, 0.3f, 0.06f, 0.7f}},
                           {1, {0.25f, 0.05f, 0.02f, 0}}};
constexpr Shade kColdFire[] = {{0, {0.9f, 1, 1, 1}},
                               {0.22f, {0.45f, 0.95f, 1, 0.95f}},
                               {0.6f, {0.15f, 0.55f, 1, 0.6f}},
                               {1, {0.25f, 0.12f, 0.7f, 0}}};
constexpr Shade kRisesAndFades[] = {{0, {1, 1, 1, 0}}, {0.2f, {}}, {1, {1, 1, 1, 0}}};
constexpr Growth kBurnsDown[] = {{0, 1}, {0.4f, 0.85f}, {1, 0.25f}};
constexpr Growth kFlaresUp[] = {{0, 0.6f}, {0.3f, 1.1f}, {1, 0.4f}};

constexpr ParticleKind Flames(std::span<const Shade> shades, Range size, Range life) {
  return {.picture = Mote::Fire,
          .life = life,
          .size = size,
          .scatter = 0.04f,
          .angle = kAnyAngle,
          .shades = shades,
          .growth = kBurnsDown,
          .spin = {-2, 2},
          .gust = 0.25f};
}
constexpr ParticleKind Fireball(std::span<const Shade> shades, Range size, float speed) {
  return {.picture = Mote::Fire,
          .life = {0.35f, 0.65f},
          .size = size,
          .scatter = 0.05f,
          .speed = speed,
          .height = 0.3f,
          .rise = {0, 0.9f},
          .angle = kAnyAngle,
          .shades = shades,
          .growth = kFlaresUp,
          .spin = {-2, 2},
          .calm = 0.15f,
          .drag = 0.15f};
}
constexpr ParticleKind Smoke(Range size, Range life, Color color, Color other) {
  return {.life = life,
          .size = size,
          .endSize = 2.3f,
          .scatter = 0.05f,
          .speed = 0.15f,
          .rise = {0.1f, 0.25f},
          .angle = kAnyAngle,
          .color = color,
          .otherColor = other,
          .shades = kRisesAndFades};
}
constexpr ParticleKind Sparks(float speed, Color color, Color other) {
  return {.picture = Mote::Ember,
          .life = {0.4f, 0.9f},
          .size = {0.08f, 0.14f},
          .scatter = 0.05f,
          .speed = speed,
          .height = 0.2f,
          .rise = {0.2f, 1.6f},
          .gravity = 1.5f,
          .color = color,
          .otherColor = other};
}
constexpr ParticleKind Flash(float size, float endSize, float life, Color color) {
  return {.picture = Mote::Ember,
          .life = {life},
          .size = {size},
          .endSize = endSize,
          .height = 0.3f,
          .color = color};
}

constexpr Color kSoot = {0.16f, 0.13f, 0.12f, 0.55f}, kGrey = {0.3f, 0.26f, 0.24f, 0.4f};
constexpr Color kBrightSpark = {1, 0.92f, 0.6f, 1}, kDullSpark = {1, 0.55f, 0.15f, 1};

constexpr Light kDragonLights[] = {{{1, 0.5f, 0.12f, 0.5f}, 0.6f}, {{1, 0.9f, 0.6f, 0.9f}, 0.22f}};
constexpr Trail kDragonTrail[] = {{Smoke({0.18f, 0.3f}, {0.6f, 1}, kSoot, kGrey), {.unit = 3}},
                                  {Flames(kFire, {0.28f, 0.44f}, {0.35f, 0.6f}), {.second = 20, .unit = 12}},
                                  {Sparks(0.6f, kBrightSpark, kDullSpark), {.unit = 4}}};
constexpr Burst kDragonLanding[] = {{Flash(0.65f, 2.6f, 0.22f, {1, 0.75f, 0.35f, 0.8f})},
                                    {Smoke({0.22f, 0.36f}, {0.8f, 1.4f}, kSoot, kGrey), 6, 0.08f},
                                    {Fireball(kFire, {0.3f, 0.5f}, 1.3f), 30},
                                    {Sparks(2.2f, kBrightSpark, kDullSpark), 14}};

constexpr Growth kJetGrows[] = {{0, 0.5f}, {0.5f, 1.6f}, {1, 2.4f}};
constexpr ParticleKind kJet = {.picture = Mote::Fire,
                               .life = {0.3f, 0.45f},
                               .size = {0.3f, 0.45f},
                               .scatter = 0.05f,
                               .ahead = 6.5f,
                               .spread = 0.9f,
                               .rise = {-2.2f, -1},
                               .angle = kAnyAngle,
                               .shades = kFire,
                               .growth = kJetGrows,
                               .spin = {-3, 3}},
                       kJetSparks = {.picture = Mote::Ember,
                                     .life = {0.35f, 0.6f},
                                     .size = {0.1f, 0.2f},
                                     .ahead = 6,
                                     .spread = 1.8f,
                                     .rise = {-2.4f, 0.4f},
                                     .color = kBrightSpark,
                                     .otherColor = kDullSpark},
                       kJetGlow = {.picture = Mote::Ember,
                                   .life = {0.08f, 0.14f},
                                   .size = {1, 1.4f},
                                   .color = {1, 0.6f, 0.2f, 0.55f},
                                   .otherColor = {1, 0.8f, 0.4f, 0.7f}};

constexpr Trail kMissileTrail[] = {
    {Smoke({0.16f, 0.26f}, {0.9f, 1.5f}, {0.85f, 0.84f, 0.82f, 0.75f}, {0.6f, 0.58f, 0.56f, 0.6f}),
     {.unit = 12}},
    {Flames(kFire, {0.18f, 0.3f}, {0.12f, 0.24f}), {.second = 60, .unit = 14}},
    {Sparks(0.7f, kBrightSpark, kDullSpark), {.unit = 5}}};
constexpr Burst kMissileLanding[] = {{Flash(0.5f, 6, 0.35f, {1, 0.8f, 0.5f, 0.7f})},
                                     {Smoke({0.3f, 0.5f}, {1, 1.7f}, kSoot, kGrey), 8, 0.1f},
                                     {Fireball(kFire, {0.45f, 0.75f}, 2.2f), 34},
                                     {Fireball(kFire, {0.3f, 0.5f}, 1.4f), 16, 0.12f},
                                     {Sparks(3.4f, kBrightSpark, kDullSpark), 26}};

constexpr Color kCore = {0.9f, 1, 1, 1}, kCyan = {0.45f, 0.95f, 1, 1}, kMid = {0.15f, 0.55f, 1, 1};
constexpr Light kRidersLights[] = {{kMid.WithAlpha(0.6f), 0.8f}, {kCore, 0.4f}};
constexpr Trail kRidersTrail[] = {
    {Smoke({0.12f, 0.2f}, {0.6f, 0.9f}, {0.75f, 0.9f, 1, 0.4f}, {0.55f, 0.7f, 0.95f, 0.3f}), {.unit = 6}},
    {Flames(kColdFire, {0.22f, 0.36f}, {0.25f, 0.42f}), {.second = 30, .unit = 20}},
    {Sparks(0.6f, kCore, kCyan), {.unit = 6}}};
constexpr Burst kRidersLanding[] = {{Flash(0.5f, 3, 0.45f, kCyan.WithAlpha(0.6f))},
                                    {Fireball(kColdFire, {0.28f, 0.5f}, 1.6f), 36},
                                    {Sparks(2.4f, kCore, kCyan), 18}};
constexpr ParticleKind kSwirl = {.picture = Mote::Fire,
                                 .life = {0.45f, 0.7f},
                                 .size = {0.6f, 0.85f},
                                 .height = 0.12f,
                                 .rise = {0.1f, 0.3f},
                                 .shades = kColdFire,
                                 .growth = kBurnsDown};

constexpr ShotLook kDragon = {.lights = kDragonLights, .trail = kDragonTrail, .landing = kDragonLanding},
                   kHellFire = {"hell_fire", {}, kMissileTrail, kMissileLanding, true},
                   kRiders = {.lights = kRidersLights, .trail = kRidersTrail, .landing = kRidersLanding};

}  // namespace

const ShotLook& FireFx::Dragon() {
  return kDragon;
}
const ShotLook& FireFx::HellFire() {
  return kHellFire;
}
const ShotLook& FireFx::Riders() {
  return kRiders;
}

void FireFx::Breath(Particles& particles, Vec2 mouth, float height, Vec2 ahead, float seconds) {
  const Particles::Start start = {.ahead = ahead, .height = height};
  particles.Emit(kJet, mouth, 170 * seconds, start);
  particles.Emit(kJetSparks, mouth, 45 * seconds, start);
  particles.Emit(kJetGlow, mouth, 40 * seconds, start);
}

void FireFx::Swirl(Particles& particles, const Object& ship, double time, float seconds) {
  constexpr float kTurn = 4.2f;  // radians a second
  const auto* looks = ship.Get<ShipSpriteController>();
  const float radius = looks ? looks->HullLength() * 0.58f : 1.3f;
  // It goes with a ship that sinks, and tells nobody where a hidden one is.
  const auto* picture = ship.Get<SpriteRenderer>();
  const float strength = picture ? picture->opacity : 1;
  const float angle = static_cast<float>(std::fmod(time * kTurn, 6.2831853));
  const Vec2 out = {std::cos(angle) * radius, std::sin(angle) * radius};
  for (const float side : {-1.0f, 1.0f}) {
    ParticleKind flame = kSwirl;
    flame.isUnderShips = out.y * side > 0;
    particles.Emit(flame, ship.position().Flat() + out * side, 70 * strength * seconds);
  }
}
