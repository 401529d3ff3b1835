/*
 * Picks the picture of a ship that fits its heading. Show fills directionalFrames_ with four
 * corner views or sixteen views, and the number of frames later tells the two kinds apart. After a
 * frame the bow's direction is turned into a screen angle and that into an index.
 */
#include "game/sea/ShipSpriteController.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "common/maps/ShipNetworkSync.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/sea/IsoView.h"
#include "render/SpriteRenderer.h"

namespace {

// Their screen angles are 315, 45, 135 and 225 degrees.
constexpr const char* kCornerViews[] = {"down", "right", "up", "left"};

// The shorter way round, from −180 to 180.
float AngleDifference(float from, float to) {
  // From 350 to 10 it gives 20, not −340.
  return std::remainder(to - from, 360.0f);
}

}  // namespace

void ShipSpriteController::OnCreate() {
  renderer_ = &object().GetOrAdd<SpriteRenderer>();
  renderer_->sortingOrder = kOrder;
  looks_ = Sibling<ShipNetworkSync>();
  Show(look_);
}

void ShipSpriteController::Show(std::string look, bool damaged) {
  look_ = std::move(look);
  directionalFrames_.clear();
  const std::string sheet = look_ + (damaged ? "#d" : "#");
  // The first corner view decides for the whole sheet.
  if (Sprites::Exists(sheet + kCornerViews[0])) {
    for (const char* view : kCornerViews) directionalFrames_.push_back(Sprites::LoadOrStandIn(sheet + view));
    return;
  }
  for (int view = 0; view < 16; ++view) {
    directionalFrames_.push_back(Sprites::LoadOrStandIn(sheet + std::to_string(view)));
  }
}

float ShipSpriteController::HullLength() const {
  constexpr float kShareOfFrame = 0.56f;  // of most hulls, seen from the side
  // A frame 2 units wide at scale 1 gives a hull of 1.12.
  const float length =
      directionalFrames_.front()->Size().x * std::fabs(object().localScale().x) * kShareOfFrame;
  return std::clamp(length, 0.35f, 4.0f);
}

const SpritePtr& ShipSpriteController::Portrait() const {
  // Corner view 3 is "left"; view 9 of sixteen stands at 202.5 degrees.
  return directionalFrames_[directionalFrames_.size() == std::size(kCornerViews) ? 3 : 9];
}

void ShipSpriteController::OnAfterFrame() {
  const Vec2 bow = looks_ ? looks_->Shown().dir : Vec2{};
  // A ship without a direction keeps its last picture.
  if (bow.SquaredLength() < 0.001f) return;
  const float wanted = std::atan2(bow.y, bow.x) * 180 / std::numbers::pi_v<float>;
  const float most = kTurnSpeedDeg * Clock::Current().FrameStep();
  // The first known heading is taken at once, so a new ship does not swing round from the initial
  // 225. Later a half turn takes 0.12 seconds.
  heading_ += std::exchange(headingIsKnown_, true)
                  ? std::clamp(AngleDifference(heading_, wanted), -most, most)
                  : wanted - heading_;
  // Four views change at once: on the way from one to the opposite there is nothing to see.
  const bool hasCorners = directionalFrames_.size() == std::size(kCornerViews);
  const float seen = IsoView::LogicAngleToScreenAngle(hasCorners ? wanted : heading_);
  const float place = hasCorners ? (seen + 45) / 90 : seen / 22.5f;
  // Rounds to the nearest view. Of sixteen, 350 degrees is 15.56, so 16, which wraps to view 0. A
  // negative index wraps rightly too, since 4 and 16 divide the range of size_t: −1 becomes 15.
  const auto view = static_cast<size_t>(static_cast<int>(std::ceil(place - 0.5f)));
  renderer_->sprite = directionalFrames_[view % directionalFrames_.size()];
}
