// A part of the play screen that the player moves. 40 units of it stay on the screen, and a narrow one whole.
#pragma once

#include "ui/PointerEvent.h"
#include "ui/UiRect.h"

class DraggablePanel : public Component, public HandlesDrag {
 public:
  Ref<UiRect> dragTarget;  // unless set at its creation: the object's parent

  // Moves a rectangle back until `visible`, or itself, reaches far enough onto the screen.
  static void KeepOnScreen(UiRect& rect, const UiRect* visible = nullptr);

  void OnCreate() override;
  void OnDragBegin(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnDragEnd(const PointerEvent&) override { isDragging_ = false; }

 private:
  Vec2 offset_;
  bool isDragging_ = false;
};
