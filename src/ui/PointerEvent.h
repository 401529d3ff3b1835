// What a component can hear of the pointer. It derives from the interfaces it wants, beside Component:
//
//   class Slot : public Component, public HandlesClick, public HandlesDrop { … };
//
// Enter and exit reach every object from the one that was hit up to its topmost parent. Press, click, drag,
// drop and wheel reach the first one upwards that handles them. The order is: enter, down, then [up, click]
// or [drag begins, drag …, up, drop, drag ends], exit. Only the left button clicks and drags.
#pragma once

#include <vector>

#include "base/Log.h"
#include "engine/Object.h"

struct PointerEvent {
  static constexpr int kMouse = -1;

  int pointer = kMouse;          // else the finger's id
  int button = 0;                // 0 left, 1 right, 2 middle
  Vec2 position, pressPosition;  // pixels of the picture
  Vec2 movement;                 // since the last frame
  float wheel = 0;               // notches, away from the player positive
  int clicks = 1;                // 2 for a double click
  Ref<Object> dragged;           // during a drag, and for the drop
};

struct HandlesHover {
  virtual void OnPointerEnter(const PointerEvent&) {}
  virtual void OnPointerExit(const PointerEvent&) {}
};
struct HandlesPress {
  virtual void OnPointerDown(const PointerEvent&) {}
  virtual void OnPointerUp(const PointerEvent&) {}
};
struct HandlesClick {
  virtual void OnPointerClick(const PointerEvent&) = 0;
};
// What one also does with an element: a click with the mouse's second button, or a finger that stays on it.
struct HandlesOtherClick {
  virtual void OnOtherClick() = 0;
};
// A drag begins when the pointer has moved 10 pixels away from where it went down, a finger 1.5 mm. One that
// drags along a list scrolls it, whatever it came down on.
struct HandlesDrag {
  virtual void OnDragBegin(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent&) = 0;
  virtual void OnDragEnd(const PointerEvent&) {}
};
struct HandlesDrop {
  virtual void OnDrop(const PointerEvent&) = 0;
};
struct HandlesWheel {
  virtual void OnWheel(const PointerEvent&) = 0;
};
// One element of the program is selected: the text field that has the keyboard, or the control last pressed.
// A finger selects when it is lifted, because until then it may want to scroll.
struct HandlesSelection {
  virtual void OnSelect() {}
  virtual void OnDeselect() {}
};
// What explains itself while a finger rests on it, or on anything below it. Who lifts that finger has read,
// and clicks nothing.
struct ExplainsItself {
  virtual bool HasHint() const = 0;
};
// Narrows where an element takes the pointer, for example to the opaque part of its picture.
struct FiltersPointer {
  virtual bool TakesPointerAt(Vec2 pixel) const = 0;
};

// Calls exactly this object's running components that handle it; probes and tests send events this way, too.
// False when there is none.
//
//   Send(button.object(), &HandlesClick::OnPointerClick, event);
template <class Handler, class... Parameters, class... Arguments>
bool Send(Object& object, void (Handler::*call)(Parameters...), const Arguments&... arguments) {
  std::vector<std::pair<Ref<Component>, Handler*>> handlers;
  for (const auto& component : object.components()) {
    if (!component->IsRunning()) continue;
    if (Handler* handler = CastComponent<Handler>(component.get()))
      handlers.emplace_back(*component, handler);
  }
  for (const auto& [component, handler] : handlers) {
    if (!component || !component->IsRunning()) continue;
    try {
      (handler->*call)(arguments...);
    } catch (const std::exception& error) {
      LogError("[{}] An event failed: {}", component->TypeName(), error.what());
    }
  }
  return !handlers.empty();
}

// The first object from this one upwards that has a running component of the kind; null when none has.
template <class Handler>
Object* FindHandler(Object* from) {
  for (Object* at = from; at; at = at->parent()) {
    for (const auto& component : at->components()) {
      if (component->IsRunning() && CastComponent<Handler>(component.get())) return at;
    }
  }
  return nullptr;
}
