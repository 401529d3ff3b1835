#include "ui/UiRect.h"

#include "base/Format.h"
#include "ui/UiCanvas.h"

UiRect& UiRect::Add(UiRect& parent, std::string name) {
  Object& object = parent.object().AddChild(std::move(name));
  return object.Add<UiRect>();
}

UiRect* UiRect::Parent() const {
  Object* above = object().parent();
  return above ? above->Get<UiRect>() : nullptr;
}

UiRect& UiRect::Stretch(float left, float bottom, float right, float top) {
  anchorMin = {0, 0};
  anchorMax = {1, 1};
  SetOffsets({left, bottom}, {-right, -top});
  return *this;
}

UiRect& UiRect::Put(Vec2 anchor, Vec2 ownPivot, Vec2 position, Vec2 size) {
  anchorMin = anchorMax = anchor;
  pivot = ownPivot;
  anchoredPosition = position;
  sizeDelta = size;
  return *this;
}

void UiRect::SetOffsets(Vec2 min, Vec2 max) {
  sizeDelta = max - min;
  anchoredPosition = min + pivot * sizeDelta;
}

Vec2 UiRect::Size() const {
  Settle();
  return size_;
}

void UiRect::SetSize(Vec2 size) {
  sizeDelta += size - Size();
}

Rect UiRect::Area() const {
  const Vec2 size = Size();
  return Rect::FromSize(-(pivot * size), size);
}

// ---- Settling: what the members say becomes the object's position

Placement UiRect::PlaceIn(Vec2 parentSize, Vec2 parentPivot) const {
  size_ = (anchorMax - anchorMin) * parentSize + sizeDelta;
  const Vec2 anchor = AnchorPoint(parentSize) - parentPivot * parentSize;
  Object& self = object();
  // Somebody moved the object itself.
  const Vec2 found = self.localPosition().Flat();
  if (isPlaced_ && found != placed_) const_cast<UiRect*>(this)->anchoredPosition += found - placed_;
  const Vec2 place = anchor + anchoredPosition;
  if (found != place) self.SetLocalPosition({place, self.localPosition().z});
  placed_ = place;
  isPlaced_ = true;
  const Vec2 scale = self.localScale();
  if (self.localRotation() == 0) return {place, {scale.x, 0}, {0, scale.y}};
  return {place, Rotate({scale.x, 0}, self.localRotation()), Rotate({0, scale.y}, self.localRotation())};
}

void UiRect::Settle() const {
  if (const UiRect* parent = Parent()) {
    parent->Settle();
    PlaceIn(parent->size_, parent->pivot);
  } else {
    if (const auto* canvas = object().Get<UiCanvas>()) canvas->FitToScreen();
    PlaceIn({}, {});
  }
}

// ---- Coordinates

Vec2 UiRect::LocalPosition() const {
  Settle();
  return placed_;
}

void UiRect::SetLocalPosition(Vec2 position) {
  anchoredPosition += position - LocalPosition();
  Settle();
}

void UiRect::SetWorldPosition(Vec2 position) {
  Settle();
  const Object* above = object().parent();
  SetLocalPosition(above ? above->ToLocal(position).Flat() : position);
}

Vec2 UiRect::ToWorld(Vec2 local) const {
  Settle();
  return object().ToWorld(local).Flat();
}

Vec2 UiRect::ToLocal(Vec2 world) const {
  Settle();
  return object().ToLocal(world).Flat();
}

std::array<Vec2, 4> UiRect::WorldCorners() const {
  const Rect area = Area();
  return {ToWorld(area.min), ToWorld({area.min.x, area.max.y}), ToWorld(area.max),
          ToWorld({area.max.x, area.min.y})};
}

Vec2 UiRect::ToScreen(Vec2 local) const {
  const auto* canvas = object().GetUpwards<UiCanvas>();
  const Vec2 world = ToWorld(local);
  return canvas ? canvas->Root().FromWorld()(world) : world;
}

Vec2 UiRect::FromScreen(Vec2 pixel) const {
  const auto* canvas = object().GetUpwards<UiCanvas>();
  return ToLocal(canvas ? canvas->Root().FromWorld().Inverse()(pixel) : pixel);
}

Rect UiRect::ScreenArea() const {
  const Rect area = Area();
  // The way to the screen is straight, so three corners give it all.
  const Vec2 origin = ToScreen({});
  const Placement toScreen{origin, ToScreen({1, 0}) - origin, ToScreen({0, 1}) - origin};
  return toScreen.Around(area);
}

std::string UiRect::Describe() const {
  const Vec2 size = Size();
  return Format("{0:0.#}x{1:0.#}", size.x, size.y);
}
