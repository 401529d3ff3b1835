// The place of an interface element inside its parent. y points up; all sizes are units of the canvas.
//
//   size        = (anchorMax − anchorMin) · parent's size + sizeDelta
//   pivot point = (anchorMin + (anchorMax − anchorMin) · pivot) · parent's size + anchoredPosition
//
// Write the members as you like: the element is in its new place at once, whoever asks. The object's own
// position follows; its scale and rotation turn about the pivot.
#pragma once

#include <array>

#include "engine/Object.h"
#include "render/Placement.h"

class UiRect : public Component {
 public:
  Vec2 anchorMin = {0.5f, 0.5f}, anchorMax = {0.5f, 0.5f};
  Vec2 pivot = {0.5f, 0.5f};
  Vec2 anchoredPosition;
  Vec2 sizeDelta = {100, 100};

  // A new element under another.
  static UiRect& Add(UiRect& parent, std::string name);
  // The nearest element above; null for the topmost.
  UiRect* Parent() const;

  // ---- The usual places. Each returns the element itself.
  // Over the whole parent, with a distance from each of its edges.
  UiRect& Stretch(float left = 0, float bottom = 0, float right = 0, float top = 0);
  // Both anchors at one point.
  UiRect& Put(Vec2 anchor, Vec2 ownPivot, Vec2 position, Vec2 size);

  // The distances of the lower left and upper right corner from their anchors. Set the pivot before them.
  Vec2 OffsetMin() const { return anchoredPosition - pivot * sizeDelta; }
  Vec2 OffsetMax() const { return anchoredPosition + (Vec2{1, 1} - pivot) * sizeDelta; }
  void SetOffsets(Vec2 min, Vec2 max);

  Vec2 Size() const;
  // Changes the size, not the anchors.
  void SetSize(Vec2 size);
  // Around the pivot: −pivot · size to (1 − pivot) · size.
  Rect Area() const;

  // ---- Other coordinates. Local ones count from the pivot; those of the world are pixels on a canvas over
  // the screen

  // The pivot point, from the parent's.
  Vec2 LocalPosition() const;
  void SetLocalPosition(Vec2 position);
  Vec2 WorldPosition() const { return ToWorld({}); }
  void SetWorldPosition(Vec2 position);
  Vec2 ToWorld(Vec2 local) const;
  Vec2 ToLocal(Vec2 world) const;
  // Lower left, upper left, upper right, lower right.
  std::array<Vec2, 4> WorldCorners() const;
  // Screen points are pixels of the picture, whatever kind of canvas this is on.
  Vec2 ToScreen(Vec2 local) const;
  Vec2 FromScreen(Vec2 pixel) const;
  // The upright rectangle around the element in the picture.
  Rect ScreenArea() const;

  std::string Describe() const override;

  // From own coordinates to the parent's, for a parent of that size and pivot. Keeps the object's position in
  // step.
  Placement PlaceIn(Vec2 parentSize, Vec2 parentPivot) const;
  Vec2 settledSize() const { return size_; }

 private:
  void Settle() const;
  Vec2 AnchorPoint(Vec2 parentSize) const {
    return (anchorMin + (anchorMax - anchorMin) * pivot) * parentSize;
  }

  mutable Vec2 size_, placed_;
  mutable bool isPlaced_ = false;
};
