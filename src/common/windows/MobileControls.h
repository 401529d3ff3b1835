// Whether the player steers with fingers or with mouse and keys. A telephone and a desktop with "-mobiletest"
// know both, and follow what the player last used.
#pragma once

#include <map>
#include <optional>
#include <span>

#include "base/Vector.h"
#include "engine/Event.h"

class Program;

class MobileControls {
 public:
  // The numbers stand in the preferences.
  enum class ControlMode { Touch, Pointer };

  static void Start(Program& program);
  // Whether there are such controls at all.
  static bool IsSupported();
  // True: there are controls for fingers, and buttons are larger.
  static bool Enabled();
  static void SetMode(ControlMode mode);
  static Event<>& ModeChanged();

  // A finger wins at once. A mouse wins when it was used and no finger was there for a moment: a touched
  // screen moves the mouse too.
  static ControlMode DecideMode(ControlMode current, bool directTouch, bool mousePresent, bool mouseActivity,
                                double secondsSinceTouch);

  // Tells real fingers from those that a mouse pretends to be: these appear where the mouse hovers.
  class ModeDetector {
   public:
    enum class Phase { Began, Moved, Stationary, Ended, Canceled };
    struct TouchInfo {
      int id = 0;
      Vec2 pos;
      Phase phase = Phase::Stationary;
      bool indirect = false;  // on a pad beside the screen
    };
    ControlMode Step(ControlMode current, double now, Vec2 mousePos, bool mousePresent, bool anyButtonHeld,
                     bool rightOrMiddleDown, bool scrolled, std::span<const TouchInfo> touches);

   private:
    bool IsOfMouse(const TouchInfo& touch, bool isOnlyOne, bool mousePresent) const;

    std::optional<Vec2> lastMouse_, hover_;
    double lastRealTouch_ = -100;
    std::map<int, bool> isOfMouse_;  // by finger
  };
};
