#include "game/hud/ShipPreview.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "common/localization/HudUi.h"
#include "common/windows/MobileControls.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "game/sea/ships/Ship3DSpriteSet.h"
#include "render/Picture.h"
#include "ui/UiCanvas.h"

namespace {

constexpr float kDegreesPerPixel = 0.4f, kPitchPerPixel = 0.25f, kMostPitch = 40;
constexpr float kElevation = 28;  // of the viewer

}  // namespace

ShipPreview& ShipPreview::AddTo(UiRect& stage, std::string look) {
  UiImage& area = UiKit::Img("ShipPreview", stage, {}, true);
  area.color = {0, 0, 0, 0};
  area.rect().Stretch(2, 2, 2, 2);
  area.object().Add<UiMask>();
  auto& preview = area.object().Add<ShipPreview>();
  UiImage& picture = UiKit::Img("Ship", area.rect());
  picture.keepsAspect = true;
  picture.rect().Stretch();
  preview.picture_ = picture;
  preview.Show(std::move(look));
  return preview;
}

void ShipPreview::OnCreate() {
  Picture::Current().drawInterface.Subscribe(*this, [this](DrawList&) { Paint(); });
}

std::string ShipPreview::Hint() {
  return MobileControls::Enabled()
             ? HudUi::L("Sürükleyerek döndür", "Drag to rotate")
             : HudUi::L("Sürükleyerek döndür · Tekerlekle yakınlaş", "Drag to rotate · Scroll to zoom");
}

void ShipPreview::Show(std::string look) {
  look_ = std::move(look);
  model_.reset();
  isPainted_ = std::make_shared<bool>(false);
  OnFrame();
}

void ShipPreview::SetGlow(const ShipPreviewGlow::Light& light) {
  for (const bool isBehind : {true, false}) {
    UiRect& rect = UiRect::Add(*Sibling<UiRect>(), isBehind ? "GlowBehind" : "GlowBefore").Stretch();
    auto& glow = rect.object().Add<ShipPreviewGlow>();
    glow.isBehind = isBehind;
    glow.light = light;
    if (isBehind) rect.object().MoveToFront();
    glow_.emplace_back(glow);
  }
}

bool ShipPreview::TurnsByItself() const {
  constexpr double kRest = 2;
  return !draggedAt_ || (!staysAsTurned && Clock::Current().UnscaledTime() - *draggedAt_ > kRest);
}

void ShipPreview::OnFrame() {
  for (const auto& glow : glow_) glow->size = zoom_;
  if (TurnsByItself()) yaw_ += degreesPerSecond * Clock::Current().UnscaledStep();
  const Ship3DSpriteSet& set = Ship3DSpriteSet::Of(look_);
  model_ = set.Live(false);
  const bool isLive = live_ && *isPainted_;
  picture_->keepsAspect = !isLive;
  picture_->sprite = isLive ? live_ : set.FrameAt(false, yaw_);
  picture_->object().SetLocalScale(isLive ? Vec2{1, 1} : Vec2{zoom_, zoom_});
}

void ShipPreview::Paint() {
  if (!model_ || !IsRunning()) return;
  const Vec2 size = Sibling<UiRect>()->ScreenArea().Size();
  const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
  if (width < 8 || height < 8) return;
  if (canvas_.width != width || canvas_.height != height) {
    canvas_ = {width, height};
    live_ = Sprite::Whole(canvas_.texture);
    isPainted_ = std::make_shared<bool>(false);
  }
  const Box& shape = model_->bounds;
  const float length = shape.max.z - shape.min.z, middle = (shape.max.z + shape.min.z) / 2;
  const float unit = zoom_ * std::min(size.x / length, size.y / (shape.max.y + length * 0.3f)) * 0.95f;
  const float angle = yaw_ * std::numbers::pi_v<float> / 180;
  const Vec2 ahead = Vec2{std::cos(angle), std::sin(angle)} * unit;

  ModelShot shot{model_, model_->Pose("Turning", yaw_ / 360)};
  shot.place = {{-ahead.y, ahead.x, 0}, {0, 0, unit}, {ahead.x, ahead.y, 0}, ahead * -middle};
  shot.canvas = canvas_;
  shot.area = {0, 0, width, height};
  shot.elevation = kElevation + pitch_;
  const float tilt = shot.elevation * std::numbers::pi_v<float> / 180;
  shot.foot = {size.x / 2, size.y / 2 - std::cos(tilt) * shape.max.y * unit * 0.45f};
  shot.unit = unit;
  shot.isPainted = isPainted_;
  ModelShots::Current().push_back(std::move(shot));
}

void ShipPreview::OnDragBegin(const PointerEvent& event) {
  last_ = event.position;
  draggedAt_ = Clock::Current().UnscaledTime();
}

void ShipPreview::OnDrag(const PointerEvent& event) {
  const Vec2 way = event.position - std::exchange(last_, event.position);
  draggedAt_ = Clock::Current().UnscaledTime();
  yaw_ += way.x * kDegreesPerPixel;
  pitch_ = std::clamp(pitch_ - way.y * kPitchPerPixel, 0.0f, kMostPitch);
}

void ShipPreview::OnWheel(const PointerEvent& event) {
  zoom_ = std::clamp(zoom_ * (1 + 0.12f * event.wheel), 0.8f, 2.5f);
}
