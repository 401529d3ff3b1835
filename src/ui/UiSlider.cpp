#include "ui/UiSlider.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "ui/UiImage.h"

// ---- What both have in common

void UiTrackControl::PlaceHandle() {
  if (!handle) return;
  const float from = Share() * (1 - HandleShare()), to = from + HandleShare();
  float& min = isVertical ? handle->anchorMin.y : handle->anchorMin.x;
  float& max = isVertical ? handle->anchorMax.y : handle->anchorMax.x;
  min = from;
  max = to;
}

float UiTrackControl::ShareAt(const PointerEvent& event) const {
  const UiRect* track = handle ? handle->Parent() : nullptr;
  if (!track) return Share();
  const Rect area = track->Area();
  const Vec2 at = track->FromScreen(event.position) - area.min;
  const float length = isVertical ? area.Height() : area.Width();
  const float room = length * (1 - HandleShare());
  const float middle = (isVertical ? at.y : at.x) - length * HandleShare() / 2;
  return room > 0 ? middle / room : Share();
}

void UiTrackControl::OnPointerDown(const PointerEvent& event) {
  UiControl::OnPointerDown(event);
  if (event.button != 0 || !AcceptsInput()) return;
  // The handle stays under the pointer where it was taken; beside it, it comes to the pointer.
  const bool onHandle = handle && handle->Area().Contains(handle->FromScreen(event.position));
  grip_ = onHandle ? ShareAt(event) - Share() : 0;
  // A finger may only want to scroll the list that this stands in.
  if (!onHandle && event.pointer == PointerEvent::kMouse) Follow(Clamp01(ShareAt(event)));
}

void UiTrackControl::OnPointerClick(const PointerEvent& event) {
  if (event.pointer != PointerEvent::kMouse) OnDrag(event);
}

void UiTrackControl::OnDrag(const PointerEvent& event) {
  if (event.button == 0 && AcceptsInput()) Follow(Clamp01(ShareAt(event) - grip_));
}

namespace {

UiImage& AddImage(UiRect& parent, std::string name, bool isPointerTarget) {
  UiImage& image = UiRect::Add(parent, std::move(name)).Stretch().object().Add<UiImage>();
  image.mode = SpriteMode::Sliced;
  image.isPointerTarget = isPointerTarget;
  return image;
}

}  // namespace

// ---- Slider

UiSlider& UiSlider::Add(UiRect& parent, std::string name) {
  UiRect& rect = UiRect::Add(parent, std::move(name));
  rect.sizeDelta = {160, 20};
  UiSlider& slider = rect.object().Add<UiSlider>();
  UiImage& background = AddImage(rect, "Background", true);
  background.rect().Stretch(0, 6, 0, 6);
  background.pointerMargins = {-10, -16, -10, -16};
  UiRect& track = UiRect::Add(rect, "Track").Stretch(6, 0, 6, 0);
  slider.fill = AddImage(track, "Fill", false).rect().Stretch(-6, 7, 0, 7);
  UiImage& handle = AddImage(track, "Handle", true);
  handle.rect().sizeDelta = {12, 0};
  slider.handle = handle.rect();
  slider.target = handle;
  slider.SetSilently(0);
  return slider;
}

float UiSlider::Share() const {
  return most > least ? Clamp01((value_ - least) / (most - least)) : 0;
}

void UiSlider::Set(float value) {
  const float before = value_;
  SetSilently(value);
  if (value_ != before) onChange.Raise(value_);
}

void UiSlider::SetSilently(float value) {
  value_ = std::clamp(isWhole ? std::round(value) : value, least, std::max(least, most));
  PlaceHandle();
  if (fill) (isVertical ? fill->anchorMax.y : fill->anchorMax.x) = Share();
}

void UiSlider::OnAfterFrame() {
  UiControl::OnAfterFrame();
  // The range may have changed.
  SetSilently(value_);
}

std::string UiSlider::Describe() const {
  return Format("{0:0.##}", value_) + (AcceptsInput() ? "" : ", disabled");
}

// ---- Scrollbar

UiScrollbar& UiScrollbar::Add(UiRect& parent, std::string name, bool isVertical) {
  UiImage& track = AddImage(parent, std::move(name), true);
  UiScrollbar& bar = track.object().Add<UiScrollbar>();
  bar.isVertical = isVertical;
  UiRect& sliding = UiRect::Add(track.rect(), "Sliding").Stretch(1, 1, 1, 1);
  UiImage& handle = AddImage(sliding, "Handle", true);
  bar.handle = handle.rect();
  bar.target = handle;
  bar.SetSilently(0);
  return bar;
}

void UiScrollbar::Set(float value) {
  const float before = value_;
  SetSilently(value);
  if (value_ != before) onChange.Raise(value_);
}

void UiScrollbar::SetSilently(float value) {
  value_ = Clamp01(value);
  PlaceHandle();
}

void UiScrollbar::OnAfterFrame() {
  UiControl::OnAfterFrame();
  PlaceHandle();
}

std::string UiScrollbar::Describe() const {
  return Format("{0:0.##} of size {1:0.##}", value_, size);
}
