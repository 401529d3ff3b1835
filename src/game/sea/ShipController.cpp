/*
 * Sails a ship with the keys W, A, S and D and rocks its picture on the waves. In a frame speed
 * and rudder move towards what the keys ask, the object turns and then goes along its new bow, and
 * at last Sway poses the visual. The object itself carries the true course, while roll and bob
 * touch the visual alone.
 */
#include "game/sea/ShipController.h"

#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "game/sea/WaterManager.h"

namespace {

constexpr float kTurnChange = 2.5f;   // of the rudder, a second
constexpr float kTurnAtRest = 0.25f;  // so much of it works without way on the ship

float Axis(std::string_view more, std::string_view less) {
  const Input& input = Input::Current();
  // Letters typed into a text must not steer; the ship then slows down as if the keys were
  // released.
  if (input.isTyping) return 0;
  return static_cast<float>(input.IsHeld(more)) - static_cast<float>(input.IsHeld(less));
}

}  // namespace

void ShipController::OnCreate() {
  phaseSeed = 100 * Random::Current().Unit();
  SetVisual(object().children().empty() ? nullptr : object().children().front().get());
}

void ShipController::SetVisual(Object* visual) {
  // The base pose belongs to the visual held so far, so it is given back before the new one's
  // overwrites it. Otherwise the old visual would keep the tilt of its last frame.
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
  // Astern it makes half the speed.
  speed_ = MoveTowards(speed_, ahead * moveSpeed * (ahead < 0 ? 0.5f : 1), acceleration * step);
  turn_ = MoveTowards(turn_, Axis("D", "A"), kTurnChange * step);
  // At rest a quarter of the rudder works, and from 75% of full speed on the whole of it.
  const float rudder = Clamp01(ShareOfSpeed() + kTurnAtRest);
  object().SetLocalRotation(object().localRotation() - rudder * turnSpeed * turn_ * step);
  const Vec2 bow = Rotate({0, 1}, object().localRotation());
  object().SetPosition({object().position().Flat() + bow * (speed_ * step), object().position().z});
  Sway();
}

void ShipController::Sway() {
  if (!visual_) return;
  const auto time = static_cast<float>(Clock::Current().GameTime()) + phaseSeed;
  const auto phase = [time](float frequency) { return 2 * std::numbers::pi_v<float> * frequency * time; };
  const float wave = phase(rollFrequency);
  const Vec2 place = object().position().Flat(), side = Rotate({hullWidth / 2, 0}, object().localRotation());
  const float slope =
      WaterManager::SampleHeight(place + side, 0) - WaterManager::SampleHeight(place - side, 0);
  // The two sines weigh 0.8 and 0.2, so together they stay within rollAmplitude. Water 0.1 higher
  // on one side of a hull 1 wide adds 5.7 degrees, times waveTiltInfluence.
  const float roll = rollAmplitude * (0.8f * std::sin(wave) + 0.2f * std::sin(2.3f * wave + 1.1f)) +
                     waveTiltInfluence * std::atan2(slope, hullWidth) * 180 / std::numbers::pi_v<float>;
  // Set from the base rather than added to the last pose, so the sway cannot pile up.
  visual_->SetLocalRotation(baseRotation_ + roll + turn_ * turnLean * ShareOfSpeed());
  const float bob =
      bobAmplitude * std::sin(phase(bobFrequency) + 0.6f) + WaterManager::SampleHeight(place, 0);
  visual_->SetLocalPosition(basePosition_ + Vec2{0, bob});
}
