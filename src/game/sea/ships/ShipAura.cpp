#include "game/sea/ships/ShipAura.h"

#include <utility>

#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/Scene.h"
#include "game/combat/PlayerDizzyEffectOnline.h"
#include "game/combat/PlayerFreezeEffectOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/sea/SeaCameraController.h"
#include "game/sea/effects/Particles.h"
#include "render/SpriteRenderer.h"

namespace {

using Shade = ParticleKind::Shade;
using Growth = ParticleKind::Growth;

constexpr Shade kComesAndGoes[] = {{0, {1, 1, 1, 0}}, {0.25f, {1, 1, 1, 1}}, {1, {1, 1, 1, 0}}};
constexpr Growth kOpens[] = {{0, 0.1f}, {0.25f, 1}, {1, 0.1f}};

constexpr ParticleKind kGlitterUnderSail = {.picture = Mote::Star,
                                            .life = {0.6f},
                                            .size = {0.65f},
                                            .scatter = 1.1f,
                                            .height = 0.5f,
                                            .rise = {0.03f, 0.1f},
                                            .shades = kComesAndGoes,
                                            .growth = kOpens};
constexpr ParticleKind kGlitterAtRest = {.picture = Mote::Star,
                                         .life = {1.1f},
                                         .size = {0.5f},
                                         .scatter = 1.1f,
                                         .height = 0.5f,
                                         .rise = {0.03f, 0.1f},
                                         .shades = kComesAndGoes,
                                         .growth = kOpens};

// ---- The trail of staff's skins

constexpr Shade kVoidSmokeShades[] = {
    {0, {1, 1, 1, 0}}, {0.15f, {1, 1, 1, 1}}, {0.6f, {0.7f, 0.6f, 1, 0.6f}}, {1, {0.4f, 0.3f, 0.6f, 0}}};
constexpr Growth kVoidSmokeGrowth[] = {{0, 0.6f}, {1, 2.4f}}, kVoidGlowGrowth[] = {{0, 0.7f}, {1, 1.6f}};
constexpr Shade kVoidSparkShades[] = {{0, {1, 1, 1, 0}}, {0.2f, {1, 1, 1, 1}}, {1, {0.6f, 0.3f, 1, 0}}};
constexpr ParticleKind kVoidSmoke = {.life = {1.4f, 2.4f},
                                     .size = {0.6f, 1},
                                     .scatter = 0.3f,
                                     .speed = 0.06f,
                                     .rise = {0.02f, 0.12f},
                                     .angle = {0, 6.28f},
                                     .color = {0.1f, 0.01f, 0.18f, 0.5f},
                                     .otherColor = {0.3f, 0.05f, 0.5f, 0.4f},
                                     .shades = kVoidSmokeShades,
                                     .growth = kVoidSmokeGrowth,
                                     .spin = {-0.8f, 0.8f},
                                     .gust = 0.12f,
                                     .isUnderShips = true};
constexpr ParticleKind kVoidSparks = {.picture = Mote::Ember,
                                      .life = {0.6f, 1.3f},
                                      .size = {0.08f, 0.16f},
                                      .scatter = 0.8f,
                                      .speed = 0.25f,
                                      .height = 0.4f,
                                      .rise = {0, 0.5f},
                                      .color = {0.75f, 0.35f, 1, 1},
                                      .otherColor = {0.4f, 0.55f, 1, 1},
                                      .shades = kVoidSparkShades,
                                      .gust = 0.4f};
constexpr ParticleKind kVoidAura = {.picture = Mote::Ember,
                                    .life = {0.8f, 1.2f},
                                    .size = {2, 2.8f},
                                    .color = {0.55f, 0.15f, 0.95f, 0.32f},
                                    .otherColor = {0.3f, 0.12f, 0.8f, 0.26f},
                                    .shades = kComesAndGoes,
                                    .isUnderShips = true};
constexpr ParticleKind kVoidGlow = {.picture = Mote::Ember,
                                    .life = {0.9f, 1.5f},
                                    .size = {0.5f, 0.85f},
                                    .scatter = 0.2f,
                                    .color = {0.6f, 0.2f, 1, 0.35f},
                                    .otherColor = {0.35f, 0.25f, 1, 0.28f},
                                    .shades = kComesAndGoes,
                                    .growth = kVoidGlowGrowth,
                                    .isUnderShips = true};

// ---- States

constexpr float kStarSeconds = 1.3f;
constexpr ParticleKind kDizzyStar = {.picture = Mote::Star,
                                     .life = {kStarSeconds},
                                     .size = {0.85f},
                                     .height = 1.7f,
                                     .color = {1, 0.88f, 0.35f, 1},
                                     .shades = kComesAndGoes,
                                     .spin = {2},
                                     .orbit = {6.28f / kStarSeconds}};
constexpr ParticleKind kFrost = {.picture = Mote::Flake,
                                 .life = {0.9f, 1.6f},
                                 .size = {0.16f, 0.3f},
                                 .scatter = 1.2f,
                                 .height = 1.6f,
                                 .rise = {-0.9f, -0.4f},
                                 .angle = {0, 6.28f},
                                 .color = {0.8f, 0.95f, 1, 1},
                                 .shades = kComesAndGoes,
                                 .spin = {-1, 1}};
constexpr ParticleKind kIce = {.picture = Mote::Shard,
                               .life = {0.8f, 1.3f},
                               .size = {0.35f, 0.6f},
                               .scatter = 1.3f,
                               .angle = {-0.3f, 0.3f},
                               .color = {0.75f, 0.93f, 1, 0.95f},
                               .shades = kComesAndGoes};
constexpr Color kFrozenHull = {0.55f, 0.82f, 1, 1};
constexpr ParticleKind kVapour = {.life = {1.2f, 2},
                                  .size = {0.7f, 1.1f},
                                  .endSize = 1.8f,
                                  .scatter = 1.1f,
                                  .speed = 0.15f,
                                  .height = 0.3f,
                                  .rise = {0.05f, 0.3f},
                                  .angle = {0, 6.28f},
                                  .color = {0.75f, 0.87f, 0.95f, 0.35f},
                                  .shades = kComesAndGoes,
                                  .spin = {-0.4f, 0.4f}};
constexpr ParticleKind Blessing(Color color, Color other) {
  return {.picture = Mote::Ember,
          .life = {1, 1.7f},
          .size = {0.12f, 0.24f},
          .scatter = 1,
          .height = 0.2f,
          .rise = {0.5f, 0.9f},
          .color = color,
          .otherColor = other,
          .shades = kComesAndGoes};
}
constexpr ParticleKind kCrystal = Blessing({0.35f, 0.9f, 1, 1}, {0.7f, 0.6f, 1, 1}),
                       kMojo = Blessing({0.4f, 1, 0.45f, 1}, {0.9f, 1, 0.4f, 1});

}  // namespace

void ShipAura::OnAfterFrame() {
  constexpr float kLongestStep = 3;  // a ship that comes from farther away was put there
  const Vec2 here = object().position().Flat();
  const Vec2 before = std::exchange(before_, here);
  auto* sea = scene().First<Particles>();
  auto* picture = Sibling<SpriteRenderer>();
  if (!sea || !picture || picture->opacity <= 0) return;
  const float strength = picture->opacity * Clock::Current().FrameStep();
  if (const ShipSkinDefinition* skin = Sibling<PlayerShipSkinOnline>()->GetSelectedSkin()) {
    if (skin->hasSparkleEffect) Glitter(*sea, *skin, strength);
    if (skin->skinCategory == ShipSkinCategory::Admin)
      LeaveVoid(*sea, Distance(here, before) < kLongestStep ? before : here, strength);
  }
  ShowStates(*sea, *picture, strength);
}

void ShipAura::Glitter(Particles& sea, const ShipSkinDefinition& skin, float strength) const {
  constexpr float kUnderSail = 8, kAtRest = 3;  // a second
  const auto* looks = Sibling<ShipNetworkSync>();
  const bool isSailing = looks && looks->Shown().isMoving;
  ParticleKind kind = isSailing ? kGlitterUnderSail : kGlitterAtRest;
  kind.color = kind.otherColor = skin.sparkleColor;
  sea.Emit(kind, before_, strength * (isSailing ? kUnderSail : kAtRest));
}

void ShipAura::LeaveVoid(Particles& sea, Vec2 before, float strength) const {
  sea.Leave(kVoidSmoke, {.second = 8, .unit = 14}, before, before_, strength);
  sea.Leave(kVoidGlow, {.second = 3, .unit = 10}, before, before_, strength);
  sea.Emit(kVoidAura, {}, 4 * strength, {.carrier = object()});
  sea.Emit(kVoidSparks, {}, 24 * strength, {.carrier = object()});
}

void ShipAura::ShowStates(Particles& sea, SpriteRenderer& picture, float strength) {
  const Particles::Start aboard = {.carrier = object()};
  const bool isFrozen = Sibling<PlayerFreezeEffectOnline>()->isFrozen;
  picture.color = isFrozen ? kFrozenHull : Color{};
  if (isFrozen) {
    sea.Emit(kFrost, {}, 12 * strength, aboard);
    sea.Emit(kIce, {}, 16 * strength, aboard);
  }
  nextStar_ -= Clock::Current().FrameStep();
  if (Sibling<PlayerDizzyEffectOnline>()->isDizzy && nextStar_ <= 0) {
    constexpr float kStars = 6;  // at the same time, equally far from each other
    nextStar_ = kStarSeconds / kStars;
    sea.Emit(kDizzyStar, {0.9f, 0}, 1, aboard);
  }
  // Others don't see the ship at all. That of staff who watch somebody lies on his, and would veil it.
  const Object* watched = SeaCameraController::SpectateTarget();
  if (PlayerStealthOnline::IsHidden(object()) && (!watched || watched == &object()))
    sea.Emit(kVapour, {}, 9 * strength, aboard);
  const auto& supports = *Sibling<PlayerTimedBuffOnline>();
  if (supports.IsCrystalBlessingActive()) sea.Emit(kCrystal, {}, 5 * strength, aboard);
  if (supports.IsMojoDeckActive()) sea.Emit(kMojo, {}, 5 * strength, aboard);
}
