#include "game/sea/effects/KrakenSlamFx.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/Clock.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/sea/SeaCameraController.h"
#include "game/sea/effects/BattleFx.h"
#include "game/sea/effects/KrakenSplash.h"
#include "game/sea/effects/ProjectileVisuals.h"
#include "net/Network.h"
#include "render/PaintTexture.h"

namespace {

constexpr float kPi = std::numbers::pi_v<float>;
constexpr int kArmOrder = 50;  // over ships
// In seconds; the hit lands at the end of the slam.
constexpr float kWindUp = 0.16f, kSlam = 0.13f, kHold = 0.42f, kSink = 0.7f;
// In units.
constexpr float kLength = 4.2f, kRootAway = 2, kRootWidth = 0.58f, kTipWidth = 0.05f;

// A wave of 0 to 1 that starts and ends gently.
float Smooth(float share) {
  return SmoothStep(0, 1, share);
}

// Half its thickness, from root to tip.
float Thickness(float along) {
  return std::lerp(kRootWidth, kTipWidth, std::pow(along, 0.7f));
}

// The half of the arm that one sees, its pale underside with the suckers on the left, its root below.
TexturePtr PaintSkin() {
  constexpr int kWidth = 96, kHeight = 512, kSuckers = 22;  // in each of two rows
  constexpr Color kRim = {0.98f, 0.84f, 0.95f, 1}, kCup = {0.42f, 0.2f, 0.45f, 1};
  return PaintTexture(kWidth, kHeight, [&](float x, float y) {
    const float u = x / kWidth, v = y / kHeight;
    const float spots =
        SmoothStep(0.35f, 0.75f, 0.65f * Noise(5 * u, 38 * v) + 0.35f * Noise(12 * u + 5, 90 * v));
    Color color = {0.62f - 0.28f * spots, 0.36f - 0.2f * spots, 0.84f - 0.3f * spots, 1};
    color = Mix({0.86f, 0.62f, 0.88f, 1}, color, SmoothStep(0.42f, 0.6f, u));
    for (const int row : {0, 1}) {
      const float shift = 0.5f * static_cast<float>(row + 1);  // the rows take turns
      const float middle = (std::round(v * kSuckers - shift) + shift) / kSuckers;
      const float high = std::min(0.45f / kSuckers, 0.3f * Thickness(middle) / kLength);
      const float away =
          Vec2{(u - 0.15f - 0.2f * static_cast<float>(row)) / 0.09f, (v - middle) / high}.Length();
      if (middle > 0.96f || away > 1) continue;
      color = away < 0.55f ? Mix(kCup, kRim, 0.4f * away) : Mix(kRim, color, SmoothStep(0.8f, 1, away));
    }
    return color;
  });
}

struct Skin {
  TexturePtr texture = PaintSkin();
};
const ProgramLocal<Skin> skin;

}  // namespace

void KrakenSlamFx::Spawn(const Combatant& kraken, const Combatant::Shot& shot, Particles& sea) {
  const NetworkIdentity* target = shot.target.Get();
  const Vec2 place = target ? target->object().position().Flat() : shot.targetPlace;
  if (ProjectileVisuals::IsOutOfSight(place)) return;
  Object& object = kraken.scene().Add("KrakenSlam");
  object.SetPosition(place);
  auto& arm = object.Add<KrakenSlamFx>();
  arm.sortingOrder = kArmOrder;
  arm.sea_ = &sea;
  if (target) arm.target_ = target->object();
  arm.riseTime_ = std::max(shot.flightSeconds - kWindUp - kSlam, 0.3f);
  arm.side_ = place.x >= kraken.object().position().x ? 1.0f : -1.0f;
  arm.Bend(arm.PoseAt(0));
}

// ---- How it moves

KrakenSlamFx::Pose KrakenSlamFx::PoseAt(float time) const {
  if (time < riseTime_) {
    return {Smooth(time / riseTime_), 96 + 4 * std::sin(7 * time), 1.15f + 0.25f * std::sin(5.3f * time + 1)};
  }
  if ((time -= riseTime_) < kWindUp) {
    const float share = Smooth(time / kWindUp);
    return {1, 96 + 10 * share, 1.15f + 0.6f * share};
  }
  if ((time -= kWindUp) < kSlam) {
    const float share = std::pow(time / kSlam, 3.0f);
    return {1, 106 - 32 * share, 1.75f - 5.35f * share};
  }
  if ((time -= kSlam) < kHold) {
    const float shock = std::exp(-7 * time);
    return {1, 74 + 2.2f * shock * std::sin(34 * time), -3.6f - 0.18f * shock + 0.06f * std::sin(-9 * time),
            0.12f * shock + 0.05f * std::sin(11 * time) * (1 - shock)};
  }
  const float share = Smooth((time - kHold) / kSink), slack = std::sqrt(share);
  return {1 - share, 74 + 16 * slack, -3.6f + 4.1f * slack};
}

void KrakenSlamFx::Bend(const Pose& pose) {
  Vec2 middle = {-kRootAway, (pose.emerged - 1) * kLength * 0.95f - 0.5f};
  for (int i = 0; i <= kRings; ++i) {
    const float along = static_cast<float>(i) / kRings;
    const float angle = pose.angle * kPi / 180 + pose.curl * std::pow(along, 2.5f);
    const Vec2 way = {std::cos(angle), std::sin(angle)};
    if (i > 0) middle += way * (kLength / kRings);
    const float half = (1 + pose.squeezed * (1 - along)) * Thickness(along);
    rings_[static_cast<size_t>(i)] = {middle, Vec2{-way.y, way.x} * half};
  }
}

Vec2 KrakenSlamFx::Surface() const {
  const auto out = std::ranges::find_if(rings_, [](const Ring& ring) { return ring.middle.y >= 0; });
  const float aside = (out == rings_.end() ? rings_.front() : *out).middle.x;
  return object().position().Flat() + Vec2{aside * side_, 0};
}

void KrakenSlamFx::OnAfterFrame() {
  const float step = Clock::Current().FrameStep();
  age_ += step;
  if (target_) object().SetPosition(target_->position());
  const float hit = riseTime_ + kWindUp + kSlam, sinking = hit + kHold;
  if (age_ > sinking + kSink) return object().Destroy();
  Bend(PoseAt(age_));

  const Vec2 place = object().position().Flat();
  if (Once(hasRisen_, true)) {
    KrakenSplash::Burst(*sea_, Surface(), 0.65f, false);
    BattleFx::Play("SFX/splash", place, 0.8f);
  }
  if (Once(hasHit_, age_ >= hit)) {
    KrakenSplash::Burst(*sea_, place, 1, true);
    BattleFx::Play("SFX/splash", place, 0.6f);
    const NetworkIdentity* own = Network::Current().localPlayer();
    if (own && target_ && &own->object() == target_.Get())
      SeaCameraController::Shake(0.22f, 0.45f);
    else
      SeaCameraController::Shake(0.05f, 0.2f);
  }
  if (Once(sinks_, age_ >= sinking + 0.55f * kSink)) KrakenSplash::Burst(*sea_, Surface(), 0.6f, false);
  if (age_ < sinking + 0.6f * kSink) KrakenSplash::Churn(*sea_, Surface(), 0.5f, step);
}

// ---- How it looks

Rect KrakenSlamFx::Bounds() const {
  return PlacementOf(object()).Around(Rect::FromCenter({}, {2 * (kLength + kRootAway), 2 * kLength}));
}

void KrakenSlamFx::Draw(WorldPainter& painter) const {
  constexpr int kStrips = 6;  // of the half that one sees
  if (!painter.Sees(painter.toPixels.Around(Rect::FromCenter({}, {2 * (kLength + kRootAway), 2 * kLength}))))
    return;
  const auto corner = [&](int i, int strip) {
    const Ring& ring = rings_[static_cast<size_t>(i)];
    const float round = kPi * (static_cast<float>(strip) / kStrips - 0.5f), across = std::sin(round);
    Vec2 at = ring.middle + ring.across * across;
    at.x *= side_;
    // Light from above, on a round body.
    const Vec2 out = ring.across.Normalized() * across;
    const float light = 0.5f + 0.6f * std::max(0.0f, 0.75f * out.y + 0.6f * std::cos(round));
    // It shows a little way into the water.
    const float seen = SmoothStep(-0.35f, 0.05f, at.y);
    return DrawVertex{painter.toPixels(at),
                      {static_cast<float>(strip) / kStrips, static_cast<float>(i) / kRings},
                      {light, light, light, seen}};
  };
  painter.corners.clear();
  for (int i = 0; i < kRings; ++i) {
    for (int strip = 0; strip < kStrips; ++strip) {
      for (const auto& [ring, side] :
           {std::pair{i, strip}, {i, strip + 1}, {i + 1, strip + 1}, {i + 1, strip}})
        painter.corners.push_back(corner(ring, side));
    }
  }
  painter.list.Begin(painter.order, skin->texture, {}, {}, "kraken's arm");
  painter.list.AddQuads(painter.corners);
}
