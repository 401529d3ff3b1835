#include "game/sea/ships/SpeedBoostFx.h"

#include <utility>

#include "base/Numbers.h"
#include "base/Random.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "game/sea/water/SeaMapColors.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr float kStrong = 1.4f;  // a stone that makes the ship so much faster
constexpr float kJump = 2;       // whoever goes farther in a frame is at another place
constexpr Color kNormalColor = {0.35f, 0.85f, 1, 1}, kStrongColor = {1, 0.72f, 0.25f, 1};

// Sizes are shares of the ship's length.
constexpr ParticleKind::Shade kSwell[] = {{0, {1, 1, 1, 0}}, {0.4f, {}}, {1, {1, 1, 1, 0}}};
constexpr ParticleKind kHaste = {.picture = Mote::Glow,
                                 .life = {1.1f},
                                 .size = {1.3f},
                                 .endSize = 1.2f,
                                 .color = {1, 1, 1, 0.5f},
                                 .shades = kSwell,
                                 .isUnderShips = true,
                                 .isFlat = true};
constexpr ParticleKind::Growth kPulse[] = {{0, 0.35f}, {0.4f, 0.85f}, {1, 1}};
constexpr ParticleKind kRing = {.picture = Mote::Ring,
                                .life = {0.45f},
                                .size = {1.5f},
                                .growth = kPulse,
                                .isUnderShips = true,
                                .isFlat = true};
constexpr ParticleKind kWake = {.picture = Mote::Glow,
                                .life = {0.7f},
                                .size = {0.16f},
                                .endSize = 0.35f,
                                .ahead = 0.08f,
                                .color = {1, 1, 1, 0.8f},
                                .isUnderShips = true};
constexpr ParticleKind kStreak = {.picture = Mote::Ember,
                                  .life = {0.14f, 0.22f},
                                  .size = {0.12f, 0.18f},
                                  .endSize = 0.6f,
                                  .ahead = 2.4f,
                                  .height = 0.06f};
constexpr ParticleKind kIcon = {.life = {0.8f}, .size = {0.13f}, .endSize = 1, .scatter = 0.12f};

}  // namespace

void SpeedBoostFx::OnCreate() {
  movement_ = Sibling<ShipMovement>();
  looks_ = Sibling<ShipSpriteController>();
  picture_ = Sibling<SpriteRenderer>();
}

void SpeedBoostFx::OnAfterFrame() {
  const bool isBoosted = movement_->speedMultiplier > 1;
  const bool begins = !std::exchange(wasBoosted_, isBoosted) && isBoosted;
  const Vec2 place = object().position().Flat(), way = place - std::exchange(before_, place);
  // Whoever does not see the ship must not see where it sails.
  const float opacity = picture_->IsEnabled() ? picture_->opacity : 0;
  auto* particles = isBoosted && opacity > 0 ? scene().First<Particles>() : nullptr;
  if (!particles || begins) speed_ = 0;
  if (!particles || way.Length() > kJump) return;

  const float step = Clock::Current().FrameStep(), size = looks_->HullLength();
  const bool isStrong = movement_->speedMultiplier > kStrong;
  const Color color = SeaMapColors::SeenOnWater(isStrong ? kStrongColor : kNormalColor);
  const Color shown = color.WithAlpha(opacity);
  if (begins) particles->Emit(kRing, {}, 1, {.scale = size, .tint = shown, .carrier = object()});
  particles->Emit(kHaste, {}, 5 * step, {.scale = size, .tint = shown, .carrier = object()});
  if (legacyIconTrail) {
    ParticleKind icon = kIcon;
    icon.picture =
        particles->Own(Sprites::LoadOrStandIn(isStrong ? "Icons/strong_speed_stone" : "Icons/speed_stone"));
    particles->Emit(icon, place - ahead_ * (0.4f * size), 16 * step,
                    {.scale = size, .tint = {1, 1, 1, opacity}});
  }
  if (step <= 0) return;
  speed_ += (way.Length() / step - speed_) * Clamp01(step * 8);
  if (way.SquaredLength() > 0)
    ahead_ = (ahead_ + (way.Normalized() - ahead_) * Clamp01(step * 10)).Normalized();
  Leave(*particles, shown, size, Clamp01((speed_ - 0.05f) / 0.6f) * step);
}

void SpeedBoostFx::Leave(Particles& particles, Color color, float size, float seconds) {
  const Vec2 place = before_, side = Vec2{-ahead_.y, ahead_.x};
  const Color hot = Mix(color, {1, 1, 1, color.a}, 0.55f);
  Random& random = Random::Current();
  for (const float hand : {-1.0f, 1.0f}) {
    particles.Emit(kWake, place + (side * (hand * 0.11f) - ahead_ * 0.36f) * size, 40 * seconds,
                   {.ahead = side * hand, .scale = size, .tint = color});
    const Vec2 along = ahead_ * random.Range(0.05f, 0.4f) + side * (hand * random.Range(0.12f, 0.2f));
    particles.Emit(kStreak, place + along * size, 14 * seconds,
                   {.ahead = -ahead_, .scale = size, .tint = hot});
  }
}
