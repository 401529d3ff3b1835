#include "game/sea/ships/ShipSpriteController.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "common/maps/ShipNetworkSync.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/sea/IsoView.h"
#include "game/sea/ships/Ship3DLiveView.h"
#include "render/SpriteRenderer.h"

namespace {

// The shorter way round, from −180 to 180.
float AngleDifference(float from, float to) {
  return std::remainder(to - from, 360.0f);
}

}  // namespace

void ShipSpriteController::OnCreate() {
  renderer_ = &object().GetOrAdd<SpriteRenderer>();
  renderer_->sortingOrder = kOrder;
  looks_ = Sibling<ShipNetworkSync>();
  Show(look_);
  object().GetOrAdd<Ship3DLiveView>();
}

void ShipSpriteController::Show(std::string look, bool damaged) {
  look_ = std::move(look);
  isDamaged_ = damaged;
  set_ = &Ship3DSpriteSet::Of(look_);
}

float ShipSpriteController::HullLength() const {
  constexpr float kShareOfFrame = 0.56f;  // of most hulls, seen from the side
  const float length =
      set_->GetFrames(false).front()->Size().x * std::fabs(object().localScale().x) * size * kShareOfFrame;
  return std::clamp(length, 0.35f, 4.0f);
}

const SpritePtr& ShipSpriteController::Portrait() const {
  return set_->FrameAt(isDamaged_, 202.5f);
}

void ShipSpriteController::OnAfterFrame() {
  const Vec2 bow = looks_ ? looks_->Shown().dir : Vec2{};
  if (bow.SquaredLength() < 0.001f) return;
  const float wanted = std::atan2(bow.y, bow.x) * 180 / std::numbers::pi_v<float>;
  const float most = kTurnSpeedDeg * Clock::Current().FrameStep();
  heading_ += std::exchange(headingIsKnown_, true)
                  ? std::clamp(AngleDifference(heading_, wanted), -most, most)
                  : wanted - heading_;
  // Four views change at once: on the way from one to the opposite there is nothing to see.
  const bool hasCorners = set_->GetFrames(false).size() == 4;
  renderer_->sprite =
      set_->FrameAt(isDamaged_, IsoView::LogicAngleToScreenAngle(hasCorners ? wanted : heading_));
  renderer_->size = renderer_->sprite->Size() * size;
}
