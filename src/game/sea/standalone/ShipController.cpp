#include "game/sea/standalone/ShipController.h"

#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "game/sea/ships/Ship3DLiveView.h"
#include "game/sea/standalone/WaterManager.h"
#include "render/ModelRenderer.h"

namespace {

constexpr float kTurnChange = 2.5f;   // of the rudder, a second
constexpr float kTurnAtRest = 0.25f;  // so much of it works without way on the ship

float Axis(std::string_view more, std::string_view less) {
  const Input& input = Input::Current();
  if (input.isTyping) return 0;
  return static_cast<float>(input.IsHeld(more)) - static_cast<float>(input.IsHeld(less));
}

}  // namespace

void ShipController::OnCreate() {
  phaseSeed = 100 * Random::Current().Unit();
  SetVisual(object().children().empty() ? nullptr : object().children().front().get());
}

void ShipController::SetVisual(Object* visual) {
  if (Object* before = visual_.Get()) {
    before->SetLocalPosition(basePosition_);
    before->SetLocalRotation(baseRotation_);
  }
  visual_ = visual;
  if (!visual) return;
  basePosition_ = visual->localPosition().Flat();
  baseRotation_ = visual->localRotation();
}

float ShipController::ShareOfSpeed() const {
  return Clamp01(std::abs(speed_) / std::max(moveSpeed, 0.01f));
}

void ShipController::OnFrame() {
  const float step = Clock::Current().FrameStep(), ahead = Axis("W", "S");
  speed_ = MoveTowards(speed_, ahead * moveSpeed * (ahead < 0 ? 0.5f : 1), acceleration * step);
  turn_ = MoveTowards(turn_, Axis("D", "A"), kTurnChange * step);
  const float rudder = Clamp01(ShareOfSpeed() + kTurnAtRest);
  object().SetLocalRotation(object().localRotation() - rudder * turnSpeed * turn_ * step);
  const Vec2 bow = Rotate({0, 1}, object().localRotation());
  object().SetPosition({object().position().Flat() + bow * (speed_ * step), object().position().z});
  Sway();
}

void ShipController::Sway() {
  if (!visual_) return;
  constexpr float kDegrees = 180 / std::numbers::pi_v<float>;
  const auto time = static_cast<float>(Clock::Current().GameTime()) + phaseSeed;
  const auto phase = [time](float frequency) { return 2 * std::numbers::pi_v<float> * frequency * time; };
  const float heading = object().localRotation();
  const Vec2 place = object().position().Flat();
  // Along the hull or across it, with the water at both ends.
  const auto tilt = [&](Vec2 side, float length) {
    const Vec2 end = Rotate(side * (length / 2), heading);
    const float slope =
        WaterManager::SampleHeight(place + end, 0) - WaterManager::SampleHeight(place - end, 0);
    return waveTiltInfluence * std::atan2(slope, length) * kDegrees;
  };
  const float rolling = phase(rollFrequency), pitching = phase(pitchFrequency);
  const float roll = rollAmplitude * (0.8f * std::sin(rolling) + 0.2f * std::sin(2.3f * rolling + 1.1f)) +
                     tilt({1, 0}, hullWidth) + turn_ * turnLean * ShareOfSpeed();
  const float bob =
      bobAmplitude * std::sin(phase(bobFrequency) + 0.6f) + WaterManager::SampleHeight(place, 0);
  if (auto* model = visual_->Get<ModelRenderer>()) {
    const float pitch =
        pitchAmplitude * (0.85f * std::sin(pitching + 1.7f) + 0.15f * std::sin(1.9f * pitching + 0.4f)) -
        tilt({0, 1}, hullLength);
    model->turn = Ship3DLiveView::LookingTo(heading + 90) * Transform::Turn({1, 0, 0}, pitch) *
                  Transform::Turn({0, 0, 1}, -roll);
    model->lift = bob;
    visual_->SetLocalRotation(-heading);  // its picture stands upright
    return;
  }
  visual_->SetLocalRotation(baseRotation_ + roll);
  visual_->SetLocalPosition(basePosition_ + Vec2{0, bob});
}
