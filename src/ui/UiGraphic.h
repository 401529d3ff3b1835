// Something of an element that is seen: an image or a text.
#pragma once

#include "ui/Interface.h"
#include "ui/UiRect.h"

// What a graphic needs to draw itself.
struct UiPainter {
  DrawList& list;
  const UiSurroundings& at;
  DrawOrder order;
  Color tint;                        // of controls and groups, to be multiplied into all colours
  Rect area;                         // around the pivot
  std::vector<DrawVertex>& corners;  // empty, to collect quads in
};

class UiGraphic : public Component {
 public:
  Color color;
  // The pointer finds this element. A transparent one catches it as well.
  bool isPointerTarget = true;
  // Left, bottom, right, top: what the edges do not take; below 0 the pointer is caught outside, too.
  std::array<float, 4> pointerMargins{};

  UiRect& rect() const { return *object().Get<UiRect>(); }

  // A second colour that controls use for their states. It changes in real time.
  void FadeTint(Color to, float seconds);
  Color Tint() const;

  bool TakesPointerAt(Vec2 pixel, const UiSurroundings& at) const;
  // What it may paint, for an element with this rectangle.
  virtual Rect Extent(const Rect& area) const { return area; }
  virtual void Draw(const UiPainter& painter) const = 0;

 private:
  Color tintFrom_, tintTo_;
  double tintStart_ = 0;
  float tintSeconds_ = 0;
};
