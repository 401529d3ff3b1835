#include "game/sea/ships/ShipWake.h"

#include <algorithm>
#include <utility>

#include "base/Format.h"
#include "common/maps/ShipNetworkSync.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "game/sea/IsoView.h"
#include "game/sea/ships/Ship3DLiveView.h"
#include "game/sea/ships/ShipSpriteController.h"

namespace {

constexpr int kOrder = 3;  // on the sea, under islands
constexpr size_t kMostPoints = 14;
constexpr float kStep = 0.45f, kLongestJump = 5;
constexpr float kSecondsToForm = 0.5f, kSecondsToSettle = 1.2f;
constexpr float kLargestHull = 4;   // units
constexpr float kUsualHull = 2.1f;  // has the foam behind it as it is painted
constexpr float kSoftEnd = 1.5f;    // in units, where the ship set off
constexpr int kHullFrames = 8;
constexpr double kHullFramesPerSecond = 12;
constexpr float kSharpest = 0.5f;  // cosine of the turn between two sections

}  // namespace

void ShipWake::AddTo(Object& ship) {
  ship.Build("Wake", [](Object& wake) {
    IsoView::MarkGround(&wake, false);
    wake.Add<ShipWake>();
  });
}

void ShipWake::OnCreate() {
  sortingOrder = kOrder;
  foam_ = Sprites::Load("Effects/wake");
  for (int i = 0; i < kHullFrames; ++i) hullFoam_.push_back(Sprites::Load(Format("Effects/hull#{0}", i)));
  looks_ = object().GetUpwards<ShipNetworkSync>();
  picture_ = object().GetUpwards<ShipSpriteController>();
}

float ShipWake::HullLength() const {
  float length = 0, beam = 0;
  if (live_ && live_->TryGetHullSize(length, beam)) return length;
  return picture_ ? picture_->HullLength() : kUsualHull;
}

void ShipWake::OnAfterFrame() {
  const float step = Clock::Current().FrameStep();
  if (!live_) live_ = object().GetUpwards<Ship3DLiveView>();
  if (foam_) size_ = foam_->Size() * std::clamp(HullLength() / kUsualHull, 0.45f, 2.2f);
  const bool isFlying = picture_ && picture_->flyHeight > 0;
  const bool isMoving = looks_ && looks_->Shown().isMoving && !isFlying;
  strength_ =
      std::clamp(strength_ + (isMoving ? step / kSecondsToForm : -step / kSecondsToSettle), 0.0f, 1.0f);
  const Vec2 ship = object().position().Flat();
  if (strength_ <= 0 || (!way_.empty() && Distance(way_.front(), ship) > kLongestJump)) way_.clear();
  if (strength_ <= 0 || (!way_.empty() && Distance(way_.front(), ship) < kStep)) return;
  if (way_.size() == kMostPoints) way_.pop_back();
  way_.insert(way_.begin(), ship);
}

float ShipWake::Length() const {
  float length = 0;
  Vec2 from = object().position().Flat();
  for (const Vec2 point : way_) length += Distance(std::exchange(from, point), point);
  return length;
}

Rect ShipWake::Bounds() const {
  const Vec2 ship = object().position().Flat();
  Rect bounds = {ship, ship};
  for (const Vec2 point : way_) bounds = bounds.Including(point);
  return bounds.Grown(std::max(size_.y / 2, kLargestHull));
}

void ShipWake::Draw(WorldPainter& painter) const {
  if (!foam_ || way_.empty()) return;
  const Rect bounds = Bounds();
  if (!painter.Sees(Rect{painter.WorldToPixels(bounds.min), painter.WorldToPixels(bounds.max)})) return;
  DrawWay(painter);
  DrawHullFoam(painter);
}

void ShipWake::DrawHullFoam(WorldPainter& painter) const {
  const auto moment = static_cast<size_t>(Clock::Current().GameTime() * kHullFramesPerSecond);
  const SpritePtr& foam = hullFoam_[moment % kHullFrames];
  if (!foam || !picture_) return;
  const Vec2 ship = object().position().Flat(), ahead = looks_->Shown().dir.Normalized() * HullLength();
  const Rect shape = foam->Bounds(), texture = foam->TextureArea();
  const auto corner = [&](Vec2 at, Vec2 shown) -> DrawVertex {
    return {painter.WorldToPixels(ship + ahead * at.x + Vec2{-ahead.y, ahead.x} * at.y),
            shown,
            {1, 1, 1, strength_}};
  };
  painter.corners = {
      corner(shape.min, texture.min), corner({shape.max.x, shape.min.y}, {texture.max.x, texture.min.y}),
      corner(shape.max, texture.max), corner({shape.min.x, shape.max.y}, {texture.min.x, texture.max.y})};
  DrawOrder over = painter.order;
  over.queue = 1;
  painter.list.Begin(over, foam->texture, {}, {}, foam->name);
  painter.list.AddQuads(painter.corners);
}

// A strip across whose sections the picture of the foam is bent. It never folds: inside a sharp turn its edge
// waits for the ship, and where the ship turned back the strip is cut.
void ShipWake::DrawWay(WorldPainter& painter) const {
  const Rect texture = foam_->TextureArea();
  const Vec2 size = size_;
  const Vec2 ship = object().position().Flat();
  const float length = Length();
  painter.corners.clear();
  Vec2 at = ship;
  float behind = 0;
  Vec2 left, right, heading;  // of the section before
  DrawVertex leftCorner, rightCorner;
  for (size_t i = 0; i <= way_.size() && behind < size.x; ++i) {
    const Vec2 next = way_[std::min(i, way_.size() - 1)];
    const Vec2 before = i < 2 ? ship : way_[i - 2];
    const Vec2 ahead = i == 0 ? looks_->Shown().dir.Normalized() : (before - next).Normalized();
    const Vec2 side = Vec2{-ahead.y, ahead.x} * (size.y / 2);
    const bool isCut = i == 0 || Dot(ahead, heading) < kSharpest;
    if (isCut || Dot(at + side - left, ahead) < 0) left = at + side;
    if (isCut || Dot(at - side - right, ahead) < 0) right = at - side;
    const float across = texture.max.x - texture.Width() * std::min(behind / size.x, 1.0f);
    const Color color = {1, 1, 1, strength_ * std::min((length - behind) / kSoftEnd, 1.0f)};
    const DrawVertex newLeft = {painter.WorldToPixels(left), {across, texture.max.y}, color};
    const DrawVertex newRight = {painter.WorldToPixels(right), {across, texture.min.y}, color};
    if (!isCut) painter.corners.insert(painter.corners.end(), {newRight, rightCorner, leftCorner, newLeft});
    leftCorner = newLeft;
    rightCorner = newRight;
    heading = ahead;
    behind += Distance(at, next);
    at = next;
  }
  painter.list.Begin(painter.order, foam_->texture, {}, {}, foam_->name);
  painter.list.AddQuads(painter.corners);
}
