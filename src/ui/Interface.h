// The interface of the running program: what is selected, what lies under a point, and the frame's work on
// all canvases.
#pragma once

#include <functional>
#include <map>
#include <vector>

#include "render/DrawList.h"
#include "ui/PointerEvent.h"
#include "ui/UiCanvas.h"

class UiGraphic;

// What an element inherits from all above it.
struct UiSurroundings {
  Placement toPixels;  // from the element's own coordinates
  Vec2 size, pivot;    // of the element
  float alpha = 1;
  std::optional<Rect> clip;  // in pixels
  int order = 0;
  uint64_t number = 0;  // rises from the back to the front within the same order
  bool isOnTouchableCanvas = false, letsPointerThrough = false;
};

class Interface {
 public:
  static Interface& Current();
  Interface();

  // ---- Selection
  Object* Selected() const { return selected_.Get(); }
  // Null selects nothing. The old one hears of it before the new one.
  void Select(Object* object);

  // ---- Pointer
  // Objects that take the pointer there, the topmost first.
  std::vector<Object*> HitsAt(Vec2 pixel) const;
  // Whether the mouse, or a finger by its id, is over an element.
  bool IsPointerOver(int pointer = PointerEvent::kMouse) const;
  // Whether a click has begun below the object. What is built anew before it ends never hears of it.
  bool IsPressing(const Object& below) const;
  // Clicks that have begun below the object do nothing when they end.
  void ForgetPresses(const Object& below);

  // ---- Layout
  // How large the player wants everything; 1 as it was designed.
  float scale = 1;
  // Elements are laid out once a frame; whoever needs the result earlier asks for it.
  void LayOutNow(Object& below);

  // Every active graphic, from the back to the front of each order.
  using Visit = std::function<void(const UiGraphic&, const UiSurroundings&)>;
  void VisitGraphics(const Visit& visit) const;
  void Draw(DrawList& list) const;

 private:
  struct Press {
    Ref<Object> pressed, clicked, otherClicked, dragged, selected;
    bool selects = false;  // else it leaves the keyboard where it is
    Vec2 at;
    double since = 0;  // unscaled time
    bool isDown = false, isDragging = false;

    // It may still drag.
    void Forget();
  };
  struct Pointer {
    Vec2 position;
    // For the whole frame, also when a click takes the element away, or the finger has left again.
    bool isOverElement = false;
    std::vector<Ref<Object>> entered;  // from the one that was hit upwards
    std::map<int, Press> presses;      // by button
    Ref<Object> lastClicked;
    int clicks = 0;
  };

  void FollowInput();
  bool EndsDoubleClick(const PointerEvent& event) const;
  void Hover(Pointer& pointer, PointerEvent& event, Object* top);
  void Down(Pointer& pointer, PointerEvent& event, Object* top);
  void Drag(Press& press, PointerEvent& event);
  static void Hold(const Pointer& pointer, Press& press, const PointerEvent& event);
  void Up(Pointer& pointer, PointerEvent& event, Object* top);

  Ref<Object> selected_;
  std::map<int, Pointer> pointers_;
  // By any pointer: each tap is a new one.
  Vec2 lastClickPlace_;
  double lastClickTime_ = -1;
  std::vector<Ref<Object>> behindLastClick_;
};
