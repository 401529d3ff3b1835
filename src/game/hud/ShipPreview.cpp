#include "game/hud/ShipPreview.h"

#include <algorithm>
#include <cmath>

#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "ui/UiCanvas.h"

namespace {
constexpr float kHeadings = 16, kHeadingsPerSecond = 2, kPixelsPerHeading = 26;
}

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

void ShipPreview::Show(std::string look) {
  look_ = std::move(look);
  OnFrame();
}

void ShipPreview::OnFrame() {
  if (turnsByItself_) heading_ += kHeadingsPerSecond * Clock::Current().UnscaledStep();
  heading_ = std::fmod(heading_ + kHeadings, kHeadings);
  picture_->sprite = Sprites::LoadOrStandIn(look_ + "#" + std::to_string(static_cast<int>(heading_)));
  picture_->object().SetLocalScale({zoom_, zoom_});
}

void ShipPreview::OnDragBegin(const PointerEvent& event) {
  turnsByItself_ = false;
  lastX_ = event.position.x;
}

void ShipPreview::OnDrag(const PointerEvent& event) {
  heading_ += (event.position.x - lastX_) / kPixelsPerHeading;
  lastX_ = event.position.x;
}

void ShipPreview::OnWheel(const PointerEvent& event) {
  zoom_ = std::clamp(zoom_ * (1 + 0.12f * event.wheel), 0.8f, 2.5f);
}
