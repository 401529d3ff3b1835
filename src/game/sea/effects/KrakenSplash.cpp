#include "game/sea/effects/KrakenSplash.h"

#include <numbers>

#include "base/Random.h"
#include "game/sea/effects/Particles.h"

namespace {

// For a radius of one unit.
constexpr ParticleKind::Shade kFoamShades[] = {
    {0, {1, 1, 1, 0}}, {0.1f, {1, 1, 1, 0.85f}}, {0.5f, {1, 1, 1, 0.5f}}, {1, {1, 1, 1, 0}}};
constexpr ParticleKind kRing = {.life = {0.9f, 1.4f},
                                .size = {0.35f, 0.5f},
                                .endSize = 2.2f,
                                .ahead = 1.3f,
                                .angle = {0, 6.28f},
                                .shades = kFoamShades,
                                .isUnderShips = true};
constexpr ParticleKind kFoam = {.life = {0.8f, 1.5f},
                                .size = {0.5f, 0.85f},
                                .endSize = 2.2f,
                                .scatter = 0.3f,
                                .speed = 0.4f,
                                .angle = {0, 6.28f},
                                .shades = kFoamShades,
                                .isUnderShips = true};
constexpr ParticleKind kDrops = {.life = {0.55f, 0.95f},
                                 .size = {0.06f, 0.13f},
                                 .endSize = 0.6f,
                                 .scatter = 0.2f,
                                 .speed = 1.8f,
                                 .rise = {1.8f, 4},
                                 .gravity = 6,
                                 .color = {0.92f, 0.97f, 1, 1}};
constexpr ParticleKind kSpray = {.life = {0.5f, 0.8f},
                                 .size = {0.4f, 0.65f},
                                 .endSize = 1.4f,
                                 .scatter = 0.25f,
                                 .speed = 0.3f,
                                 .rise = {0.9f, 1.7f},
                                 .gravity = 2,
                                 .angle = {0, 6.28f},
                                 .color = {1, 1, 1, 0.5f}};

}  // namespace

void KrakenSplash::Burst(Particles& sea, Vec2 place, float radius, bool isHit) {
  const Particles::Start start = {.scale = radius};
  const int count = isHit ? 26 : 16;
  const float first = Random::Current().Unit();
  for (int i = 0; i < count; ++i) {
    const float angle =
        2 * std::numbers::pi_v<float> * (first + static_cast<float>(i) / static_cast<float>(count));
    const Vec2 out = {std::cos(angle), std::sin(angle)};
    sea.Emit(kRing, place + out * (0.3f * radius), 1, {.ahead = out, .scale = radius});
  }
  sea.Emit(kFoam, place, isHit ? 6 : 3, start);
  sea.Emit(kDrops, place, isHit ? 40 : 18, start);
  sea.Emit(kSpray, place, isHit ? 9 : 4, start);
}

void KrakenSplash::Churn(Particles& sea, Vec2 place, float radius, float seconds) {
  sea.Emit(kFoam, place, 28 * seconds, {.scale = radius});
}
