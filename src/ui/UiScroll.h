// A window onto content that is larger. It is moved by dragging, by the wheel and by scrollbars, and runs on
// a little.
#pragma once

#include "ui/UiLayout.h"
#include "ui/UiSlider.h"

class UiScroll : public UiArranger, public HandlesDrag, public HandlesWheel {
 public:
  Ref<UiRect> viewport, content;
  Ref<UiScrollbar> verticalBar, horizontalBar;
  bool isVertical = true, isHorizontal = false;
  // Bars are there only while the content is larger than the viewport.
  bool hidesBars = true;
  float elasticity = 0.08f;  // seconds to come back from beyond an end; 0: no going beyond
  float inertia = 0.12f;     // the part of the speed that is left after a second; 0: stops at once
  float wheelStep = 90;      // units for a notch; 0: the wheel is somebody else's
  Event<Vec2> onMove;

  // "Viewport" that clips, "Content" as wide as it, and a "Scrollbar" at the right.
  static UiScroll& Add(UiRect& parent, std::string name);

  // 0 at the bottom and left, 1 at the top and right.
  Vec2 Position() const;
  void SetPosition(Vec2 position);
  // How much larger the content is than what is seen.
  Vec2 Range() const;
  // Moves as little as needed to show an element of the content.
  void Show(const UiRect& element);
  // True if it was running on.
  bool Halt();

  void OnDisable() override;
  void OnAfterFrame() override;
  void OnDragBegin(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnDragEnd(const PointerEvent& event) override;
  void OnWheel(const PointerEvent& event) override;
  void Finish() override;
  std::string Describe() const override;

 private:
  // Where the content's edges are beyond the viewport's: what it must move to come back.
  Vec2 Excess() const;
  void MoveContent(Vec2 way);
  void UpdateBar(UiScrollbar* bar, float seen, float whole, float position);

  Vec2 speed_;  // units a second
  Vec2 grip_, contentStart_, lastPlace_;
  bool isDragging_ = false;
};
