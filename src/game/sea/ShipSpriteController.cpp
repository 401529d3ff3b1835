#include "game/sea/ShipSpriteController.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/Program.h"
#include "game/maps/ShipNetworkSync.h"
#include "game/sea/IsoView.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr int kShipOrder = 20;  // islands have 5

// The shorter way round, from −180 to 180.
float AngleDifference(float from, float to) { return std::remainder(to - from, 360.0f); }

}  // namespace

void ShipSpriteController::OnCreate() {
  renderer_ = &object().GetOrAdd<SpriteRenderer>();
  renderer_->sortingOrder = kShipOrder;
  looks_ = object().Get<ShipNetworkSync>();
  Show(look_);
}

void ShipSpriteController::Show(std::string look, bool damaged) {
  look_ = std::move(look);
  directionalFrames_.clear();
  for (int view = 0; view < 16; ++view) {
    directionalFrames_.push_back(Sprites::LoadOrStandIn(look_ + (damaged ? "#d" : "#") + std::to_string(view)));
  }
}

void ShipSpriteController::OnAfterFrame() {
  if (!looks_ || looks_->dir->SquaredLength() < 0.001f) return;
  const float wanted = std::atan2(looks_->dir->y, looks_->dir->x) * 180 / std::numbers::pi_v<float>;
  const float most = kTurnSpeedDeg * Program::Current().clock.FrameStep();
  heading_ += std::exchange(headingIsKnown_, true) ? std::clamp(AngleDifference(heading_, wanted), -most, most)
                                                   : wanted - heading_;
  const float seen = IsoView::LogicAngleToScreenAngle(heading_);
  const int view = static_cast<int>(std::lround(seen / 22.5f)) & 15;
  if (const SpritePtr& picture = directionalFrames_[static_cast<size_t>(view)]) renderer_->sprite = picture;
}
