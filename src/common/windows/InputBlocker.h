// What the world asks before it acts on keys and clicks.
#pragma once

#include "engine/Input.h"
#include "ui/Interface.h"

// The player writes in a text field: shortcuts and Escape leave the keys alone.
struct InputBlocker {
  static bool IsTyping() { return Input::Current().isTyping; }
  static void SetTyping(bool value) { Input::Current().isTyping = value; }
};

struct UiPointer {
  // Whether the mouse or any finger is over an element of the interface.
  static bool IsOverUI() {
    const Interface& interface = Interface::Current();
    if (interface.IsPointerOver()) return true;
    for (const Finger& finger : Input::Current().fingers) {
      if (interface.IsPointerOver(finger.id)) return true;
    }
    return false;
  }
};
