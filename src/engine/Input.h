// What the player does, as plain values of the current frame. The window fills them before the frame; a test
// sets them by hand. Positions are pixels of the picture, from its lower left corner.
//
//   Input& input = Input::Current();
//   if (input.WentDown("F5")) …
#pragma once

#include <functional>
#include <limits>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/Vector.h"

// A key went down, or is held and repeats.
struct KeyStroke {
  std::string key;   // empty for text that came without one
  std::string text;  // what it wrote, in the language of the keyboard
  bool withShift = false, withControl = false;
};

struct Finger {
  int id = 0;
  Vec2 at;
  bool wentDown = false, wentUp = false;  // in this frame; one that went up is gone in the next
};

class Input {
 public:
  static Input& Current();

  // The size of the picture.
  Vec2 screenSize = {1920, 1080};
  float dotsPerInch = 160;  // where the screen does not tell

  // ---- Keys, by name: "A", "7", "Keypad7", "F5", "Escape", "Enter", "Space", "Tab", "Backspace", "Delete",
  // "Home", "End", "PageUp", "PageDown", "Left", "Right", "Up", "Down", "LeftShift", "RightShift",
  // "LeftControl", "RightControl", "LeftAlt", "RightAlt", "LeftCommand", "RightCommand", and signs as they
  // are: "-", ",", …
  bool IsHeld(std::string_view key) const { return held_.contains(key); }
  // True for the whole frame in which it went down.
  bool WentDown(std::string_view key) const { return wentDown_.contains(key); }
  bool IsShiftHeld() const { return IsHeld("LeftShift") || IsHeld("RightShift"); }
  // Any key, mouse button or finger.
  bool IsAnythingHeld() const { return !held_.empty() || buttonsHeld_ != 0 || !fingers.empty(); }
  // Control, or Command where that is the key for it.
  bool IsControlHeld() const;
  // Those with names of more than one sign, for whoever has read a name in a file. Connected by the window;
  // empty without one.
  std::set<std::string, std::less<>> namedKeys;
  // For a text field: this frame's, in their order.
  const std::vector<KeyStroke>& keyStrokes() const { return keyStrokes_; }
  // The player writes in a text field, or has a list open: shortcuts must not act.
  bool isTyping = false;

  // ---- Mouse. Buttons: 0 left, 1 right, 2 middle
  Vec2 mouse;
  bool isMouseInside = true;
  // In notches, up and away from the player positive.
  float wheel = 0;
  bool IsButtonHeld(int button) const { return buttonsHeld_ >> button & 1; }
  bool ButtonWentDown(int button) const { return buttonsDown_ >> button & 1; }
  bool ButtonWentUp(int button) const { return buttonsUp_ >> button & 1; }

  std::vector<Finger> fingers;
  // On a telephone, whose system lets a program sleep while nobody looks at it. In real time.
  double wokenAt = -std::numeric_limits<double>::infinity();

  // ---- Clipboard
  std::string ClipboardText() const;
  void SetClipboardText(std::string text);
  // Connected by the window; without one the text stays in the program.
  std::function<std::string()> readClipboard;
  std::function<void(const std::string&)> writeClipboard;

  // ---- For the window and for tests
  void PressKey(std::string_view key, bool isRepeat = false);
  void ReleaseKey(std::string_view key);
  void PressButton(int button);
  void ReleaseButton(int button);
  // What the last key wrote.
  void Type(std::string_view text);
  void ReleaseAll();  // the window lost the keyboard
  // Forgets what belongs to one frame only.
  void EndFrame();

 private:
  std::set<std::string, std::less<>> held_, wentDown_;
  std::vector<KeyStroke> keyStrokes_;
  unsigned buttonsHeld_ = 0, buttonsDown_ = 0, buttonsUp_ = 0;
  std::string clipboard_;
};
