#include "game/sea/ships/Ship3DLiveView.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "base/Random.h"
#include "common/windows/MobileControls.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/sea/IsoView.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "game/sea/water/SeaWaveField.h"
#include "render/ModelRenderer.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr float kDegrees = 180 / std::numbers::pi_v<float>;
constexpr float kHeelPerTurn = 0.035f, kMostHeel = 7;  // outwards, as a tall ship does
constexpr float kShareInSwell = 0.35f, kMeanPerSecond = 0.3f;
constexpr float kNamePad = 0.16f;
constexpr Color kDepth = Color::Hex(0x1F7090);  // what swims shows through the water

// From −1 to 1, `frequency` times a second.
float Wave(float frequency, float time, float shift) {
  return std::sin(2 * std::numbers::pi_v<float> * frequency * time + shift);
}

}  // namespace

bool Ship3DLiveView::Enabled() {
  return !MobileControls::Enabled();
}

void Ship3DLiveView::OnCreate() {
  isCaptain_ = Sibling<PlayerShipProfileOnline>() != nullptr;
  ship_ = Sibling<ShipSpriteController>();
  picture_ = Sibling<SpriteRenderer>();
  model_ = &object().GetOrAdd<ModelRenderer>();
  phase_ = Random::Current().Range(0.0f, 100.0f);
}

void Ship3DLiveView::OnDisable() {
  picture_->isDrawingSuppressed = false;
}

void Ship3DLiveView::OnAfterFrame() {
  const bool isSeen = picture_->IsRunning() && ship_->set().HasLive() && (Enabled() || !isCaptain_);
  if (model_->IsEnabled() != isSeen) model_->SetEnabled(isSeen);
  if (isSeen) {
    model_->scale = Ship3DSpriteSet::liveScale * ship_->size;
    // While another look is being read, the ship keeps the one it has.
    if (const ModelPtr wanted = ship_->set().Live(ship_->isDamaged()); wanted && wanted != model_->model) {
      model_->model = wanted;
      model_->depth = wanted->waterline.empty() ? kDepth : Color{0, 0, 0, 0};
      AlignNameplate();
    }
    const float step = Clock::Current().FrameStep();
    TurnTo(WantedHeading(), step);
    Pose(step);
    model_->color = picture_->color;
    model_->sortingLayer = picture_->sortingLayer;
    model_->sortingOrder = picture_->sortingOrder;
  }
  picture_->isDrawingSuppressed = isSeen && model_->IsReady();
}

float Ship3DLiveView::WantedHeading() const {
  return ship_->Heading();
}

void Ship3DLiveView::TurnTo(float heading, float step) {
  if (!std::exchange(hasYaw_, true)) yaw_ = heading;
  // Critically damped: it sets off and arrives gently.
  constexpr float kFinest = 0.02f, kLongest = 0.3f;
  const float hurry = 2 / secondsToTurn;
  for (float left = std::min(step, kLongest); left > 0; left -= kFinest) {
    const float way = std::remainder(heading - yaw_, 360.0f), now = std::min(left, kFinest);
    turning_ += (hurry * hurry * way - 2 * hurry * turning_) * now;
    yaw_ += turning_ * now;
  }
}

float Ship3DLiveView::Time() const {
  return static_cast<float>(std::fmod(Clock::Current().GameTime(), 3600)) + phase_;
}

Transform Ship3DLiveView::LookingTo(float heading) {
  const Vec2 ahead = IsoView::CameraGroundDir({std::cos(heading / kDegrees), std::sin(heading / kDegrees)});
  return {{-ahead.y, ahead.x, 0}, {0, 0, 1}, {ahead.x, ahead.y, 0}, {}};
}

void Ship3DLiveView::Pose(float step) {
  const float time = Time();
  const Vec2 ahead = IsoView::CameraGroundDir({std::cos(yaw_ / kDegrees), std::sin(yaw_ / kDegrees)});
  const std::optional<SeaWaveField::Wave> wave = SeaWaveField::Sample(object().position().Flat());
  const SeaWaveField::Wave swell = wave.value_or(SeaWaveField::Wave{});
  const float share = wave ? kShareInSwell : 1;
  if (!wave || !meanSwell_) meanSwell_ = swell.height;
  *meanSwell_ += (swell.height - *meanSwell_) * Clamp01(kMeanPerSecond * step);

  const float along = std::atan(Dot(ahead, swell.slope)) * kDegrees,
              across = std::atan(ahead.y * swell.slope.x - ahead.x * swell.slope.y) * kDegrees;
  const float rocking = 0.8f * Wave(rollFrequency, time, 0) + 0.2f * Wave(2.3f * rollFrequency, time, 1.1f);
  const float heel = std::clamp(turning_ * kHeelPerTurn, -kMostHeel, kMostHeel);
  const float roll = share * rollAmplitude * rocking + waveTiltScale * across - heel;
  const float pitch = share * pitchAmplitude * Wave(pitchFrequency, time, 1.7f) - waveTiltScale * along;
  model_->lift =
      share * bobAmplitude * Wave(bobFrequency, time, 0.6f) + waveBobScale * (swell.height - *meanSwell_);
  float steady = 1;
  if (const float height = ship_->flyHeight; height > 0) {
    steady = 0.4f;  // the air is calmer than the sea
    model_->lift = height * ship_->HullLength() * (1 + 0.06f * Wave(0.45f, time, 0));
  }

  model_->turn = LookingTo(yaw_) * Transform::Turn({1, 0, 0}, steady * pitch) *
                 Transform::Turn({0, 0, 1}, -steady * roll);
  const bool swims = model_->model && model_->model->waterline.empty();
  model_->motion = swims ? "Swim" : "Turning";
  model_->moment = swims ? time : std::atan2(ahead.y, ahead.x) / (2 * std::numbers::pi_v<float>);
}

bool Ship3DLiveView::TryGetHullSize(float& length, float& beam) const {
  if (!model_->model) return false;
  const Box& hull = model_->model->hull;
  length = (hull.max.z - hull.min.z) * model_->scale;
  beam = (hull.max.x - hull.min.x) * model_->scale;
  return true;
}

float Ship3DLiveView::Reach() const {
  const Box& shape = model_->model->bounds;
  return std::max(-shape.min.z, shape.max.z) * model_->scale;
}

void Ship3DLiveView::AlignNameplate() {
  if (Object* plate = object().Find("Nameplate"))
    plate->SetLocalPosition({0, -(Reach() * IsoView::K + kNamePad)});
}
