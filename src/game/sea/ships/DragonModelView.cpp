/*
 * Breathe sets a target and two end times, and the rest follows from the clock: until they pass,
 * the dragon faces the target and blows fire, then it returns to its usual heading. Pose blends
 * flying, hovering, banking and the breath into the model. MouthWhen works out where the mouth is
 * for a given turn, both for the caller of Breathe and for the flames.
 */
#include "game/sea/ships/DragonModelView.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/sea/effects/FireFx.h"
#include "game/sea/ships/ShipWake.h"
#include "render/ModelRenderer.h"

namespace {

// The fire ends first, so the dragon goes on facing its target for another 2.65 seconds.
constexpr double kSecondsOfFire = 0.75, kSecondsOfFacing = 3.4;  // until it breathes again
constexpr float kQuickTurn = 0.12f, kUsualTurn = 0.35f;          // seconds
constexpr float kBreathFadeIn = 0.12f, kBreathFadeOut = 0.35f;   // seconds

}  // namespace

void DragonModelView::OnEnable() {
  // Other views of the same ship would show a second model in the dragon's place.
  for (Ship3DLiveView* other : object().GetAllBelow<Ship3DLiveView>()) {
    if (other != this) other->SetEnabled(false);
  }
  if (auto* wake = object().GetBelow<ShipWake>()) wake->SetEnabled(false);
}

float DragonModelView::WantedHeading() const {
  if (Clock::Current().GameTime() >= facesUntil_) return Ship3DLiveView::WantedHeading();
  const Vec2 way = target_ - object().position().Flat();
  // In degrees from the x axis: a target straight along y gives 90.
  return std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>;
}

void DragonModelView::Pose(float step) {
  const double now = Clock::Current().GameTime();
  secondsToTurn = now < facesUntil_ ? kQuickTurn : kUsualTurn;
  const float hover = Time() * 1.9f;
  const float pitch = hoverAmplitude * 25 * std::sin(hover + 0.8f);
  // A turn rate of 40 leans it by 20 degrees; 60 would give 30 and stops at 26.
  const float bank = std::clamp(turning() * bankPerTurnRate, -maxBank, maxBank);
  ModelRenderer& dragon = model();
  dragon.turn = LookingTo(heading()) * Transform::Turn({1, 0, 0}, pitch) * Transform::Turn({0, 0, 1}, -bank);
  // Runs from 0 to 0.28, so hovering never takes it below the water.
  dragon.lift = hoverAmplitude * (1 + std::sin(hover));
  dragon.motion = "Fly";
  dragon.moment = Time();
  dragon.gesture.motion = "Breath";
  dragon.gesture.moment = Time();
  // Only the share decides whether the breath is seen; it rises fully in 0.12 seconds and fades in
  // 0.35.
  const float fade = now < blowsUntil_ ? step / kBreathFadeIn : -step / kBreathFadeOut;
  dragon.gesture.share = Clamp01(dragon.gesture.share + fade);
}

std::optional<DragonModelView::Mouth> DragonModelView::MouthWhen(const Transform& turn) const {
  const ModelRenderer& dragon = model();
  if (!dragon.IsEnabled() || !dragon.IsReady()) return std::nullopt;
  // Asks for the breath at full share, even while the gesture is still fading in.
  const auto pose = dragon.model->Pose(dragon.motion, dragon.moment, {"Breath", dragon.gesture.moment, 1});
  const auto mouth = dragon.model->Socket("MouthSocket", pose);
  if (!mouth) return std::nullopt;
  const Vec3 place = turn(*mouth) * dragon.scale;
  return Mouth{object().position().Flat() + place.Flat(), place.z + dragon.lift};
}

std::optional<DragonModelView::Mouth> DragonModelView::Breathe(Vec2 target) {
  const double now = Clock::Current().GameTime();
  target_ = target;
  facesUntil_ = now + kSecondsOfFacing;
  blowsUntil_ = now + kSecondsOfFire;
  // Must come after target_ and facesUntil_ are set, since WantedHeading reads both. The result is
  // the mouth after the turn, not where it is now.
  return MouthWhen(LookingTo(WantedHeading()));
}

void DragonModelView::OnAfterFrame() {
  Ship3DLiveView::OnAfterFrame();
  if (Clock::Current().GameTime() < blowsUntil_) BlowFire(Clock::Current().FrameStep());
}

void DragonModelView::BlowFire(float step) const {
  // Uses the turn of the moment, so the flames leave the mouth where it is seen, yet aim at the
  // target while the dragon still turns.
  const auto mouth = MouthWhen(model().turn);
  auto* particles = scene().First<Particles>();
  if (mouth && particles)
    FireFx::Breath(*particles, mouth->water, mouth->height, (target_ - mouth->water).Normalized(), step);
}
