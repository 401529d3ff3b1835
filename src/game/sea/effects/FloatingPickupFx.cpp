#include "game/sea/effects/FloatingPickupFx.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/sea/effects/Particles.h"
#include "game/sea/ships/StaticModelView.h"
#include "net/Network.h"
#include "net/NetworkIdentity.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr float kTilt = 4, kBob = 0.04f;  // degrees, units

// Sizes are shares of the loot's width.
constexpr ParticleKind::Shade kRippleShades[] = {
    {0, {1, 1, 1, 0}}, {0.25f, {1, 1, 1, 0.55f}}, {1, {1, 1, 1, 0}}};
constexpr ParticleKind::Growth kRippleGrows[] = {{0, 0.7f}, {0.5f, 1.45f}, {1, 1.7f}};
constexpr ParticleKind kRipple = {.picture = Mote::Ring,
                                  .life = {1.8f},
                                  .size = {0.75f},
                                  .color = {0.85f, 0.95f, 1, 1},
                                  .shades = kRippleShades,
                                  .growth = kRippleGrows,
                                  .isUnderShips = true,
                                  .isFlat = true};
constexpr ParticleKind::Growth kPops[] = {{0, 1}, {0.16f, 1.22f}, {1, 0.3f}};
constexpr ParticleKind::Shade kCopyShades[] = {{0, {}}, {0.5f, {}}, {1, {1, 1, 1, 0}}};
constexpr ParticleKind kCopy = {.life = {0.75f},
                                .size = {1},
                                .rise = {0.9f},
                                .shades = kCopyShades,
                                .growth = kPops,
                                .spin = {-0.4f, 0.4f}};

constexpr ParticleKind kGlow = {.picture = Mote::Ember,
                                .life = {0.75f},
                                .size = {0.8f},
                                .endSize = 3,
                                .height = 0.3f,
                                .color = {1, 0.88f, 0.5f, 0.7f}};
constexpr ParticleKind kSparkles = {.picture = Mote::Star,
                                    .life = {0.6f, 1},
                                    .size = {0.6f, 1.1f},
                                    .endSize = 0.35f,
                                    .speed = 2.6f,
                                    .height = 0.4f,
                                    .rise = {1, 3.6f},
                                    .gravity = 3,
                                    .angle = {0, 6.28f},
                                    .color = {1, 0.88f, 0.42f, 1},
                                    .otherColor = {1, 1, 0.9f, 1},
                                    .spin = {-4.5f, 4.5f}};
constexpr ParticleKind kPickupDrops = {.life = {0.45f, 0.7f},
                                       .size = {0.08f, 0.14f},
                                       .endSize = 0.4f,
                                       .speed = 1.2f,
                                       .height = 0.05f,
                                       .rise = {1, 2.2f},
                                       .gravity = 5,
                                       .color = {0.85f, 0.95f, 1, 1}};
constexpr ParticleKind kCoins = {.picture = Mote::Disc,
                                 .life = {0.8f, 1.2f},
                                 .size = {0.16f, 0.24f},
                                 .endSize = 1,
                                 .speed = 1.1f,
                                 .height = 0.4f,
                                 .rise = {2.4f, 3.8f},
                                 .gravity = 5,
                                 .color = {1, 0.82f, 0.25f, 1},
                                 .otherColor = {1, 0.93f, 0.5f, 1}};

}  // namespace

void FloatingPickupFx::OnCreate() {
  picture_ = Sibling<SpriteRenderer>();
  model_ = Sibling<StaticModelView>();
  phase_ = Random::Current().Range(0, 10);
  nextRipple_ = Clock::Current().GameTime() + Random::Current().Unit();
}

// A ship that lies on it would hide it.
void FloatingPickupFx::MakeWay() {
  constexpr float kHull = 1.3f, kSpeed = 4;
  const NetworkIdentity* ship = Network::Current().localPlayer();
  const Object* loot = object().parent();
  if (!ship || !loot) return;
  const Vec2 away = loot->position().Flat() - ship->object().position().Flat();
  const float reach = std::sqrt(std::max(0.0f, kHull * kHull - away.y * away.y));
  const float wanted = std::copysign(std::max(0.0f, reach - std::fabs(away.x)), away.x);
  aside_ = MoveTowards(aside_, wanted, kSpeed * Clock::Current().FrameStep());
}

void FloatingPickupFx::OnAfterFrame() {
  const double now = Clock::Current().GameTime();
  const auto time = static_cast<float>(std::fmod(now, 1000)) + phase_;
  const float rocking = model_ && model_->IsSeen() ? 0 : 1;  // a model does it better
  MakeWay();
  object().SetLocalPosition(
      {aside_, rocking * kBob * (0.7f * std::sin(1.7f * time) + 0.3f * std::sin(0.9f * time + 1.3f))});
  object().SetLocalRotation(rocking * kTilt * std::sin(1.1f * time + 0.6f));
  auto* particles = now >= nextRipple_ && picture_->IsEnabled() ? scene().First<Particles>() : nullptr;
  if (!particles) return;
  nextRipple_ = now + Random::Current().Range(1.1f, 1.7f);
  particles->Emit(kRipple, object().position().Flat(), 1,
                  {.scale = picture_->Bounds().Width(), .tint = {1, 1, 1, picture_->opacity}});
}

void FloatingPickupFx::Burst(bool hasCoins) {
  auto* particles = scene().First<Particles>();
  if (!particles || !picture_->sprite || !picture_->IsEnabled()) return;
  const bool isPicture = !model_ || !model_->IsSeen();
  if (isPicture) picture_->SetEnabled(false);
  if (picture_->opacity <= 0) return;  // someone else took it, out of sight
  const Vec2 place = object().position().Flat();
  const float width = picture_->Bounds().Width();
  ParticleKind copy = kCopy;
  copy.picture = particles->Own(picture_->sprite);
  particles->Emit(kGlow, place, 1, {.scale = width});
  if (isPicture) particles->Emit(copy, place, 1, {.scale = width});
  particles->Emit(kRipple, place, 1, {.scale = 1.5f * width});
  particles->Emit(kRipple, place, 1, {.delay = 0.15f, .scale = 2.2f * width});
  particles->Emit(kPickupDrops, place, 16);
  particles->Emit(kSparkles, place, hasCoins ? 28 : 18);
  if (hasCoins) particles->Emit(kCoins, place, 16);
}
