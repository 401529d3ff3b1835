// Components with which the player moves windows and panels, pins them, and never loses them.
#pragma once

#include <string>

#include "ui/PointerEvent.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"

// A handle, such as a title bar. Its window comes to the front when it is pressed, and follows while it is
// dragged: 80 units of the handle's width and its whole height stay on the screen.
class WindowDrag : public Component, public HandlesPress, public HandlesDrag {
 public:
  Ref<UiRect> target;

  void OnPointerDown(const PointerEvent&) override;
  void OnDragBegin(const PointerEvent&) override;
  void OnDrag(const PointerEvent& event) override;
  // For a window that a smaller screen would hide.
  void BringBack() const;

 private:
  Vec2 start_;
};

// The whole panel can be dragged, as far as KeepFullyOnScreen lets it.
class DraggablePanelLite : public Component, public HandlesDrag {
 public:
  void OnDragBegin(const PointerEvent&) override;
  void OnDrag(const PointerEvent& event) override;

 private:
  Vec2 start_;
};

// A lock in the panel's upper right corner. A locked panel stays where it is, also after the next start.
class ScreenPin : public Component {
 public:
  // A panel that has a pin keeps it.
  static ScreenPin& Attach(UiRect& target, std::string key, Vec2 buttonOffset = {-6, -4});
  // Whether the nearest pin on the object or above it is locked.
  static bool IsLocked(const Object* object);

  bool Locked() const { return locked_; }
  void ToggleLock();

  void OnAfterFrame() override;
  std::string Describe() const override { return locked_ ? "locked" : "free"; }

 private:
  void Init(std::string key, Vec2 buttonOffset);
  void BuildButton(Vec2 offset);
  void Refresh();
  std::string KeyOf(std::string_view value) const { return "pin." + key_ + '.' + std::string(value); }

  std::string key_;
  Ref<UiImage> button_, icon_;
  Ref<UiLabel> mark_;
  bool locked_ = false;
  Vec2 lockedPosition_;
};

// Pushes a panel back onto the screen, below the top bar, wherever it was dragged, and however large the
// interface is now. It comes after a ScreenPin, which does not forget the place that was meant.
class KeepFullyOnScreen : public Component {
 public:
  static constexpr float kTopBar = 56;  // hides what is behind it
  float margin = 8;
  void OnAfterFrame() override;
};
