// The base of everything that can be pressed. It gives one graphic a colour for each state. The texts and
// signs on it pale while it takes no input.
#pragma once

#include "engine/Event.h"
#include "ui/PointerEvent.h"
#include "ui/UiGraphic.h"

struct UiStateColors {
  Color normal;
  Color hovered = {0.96f, 0.96f, 0.96f, 1};
  Color pressed = {0.78f, 0.78f, 0.78f, 1};
  Color selected;
  Color disabled = {0.78f, 0.78f, 0.78f, 0.5f};
  float multiplier = 1;
  float fadeSeconds = 0.08f;
};

class UiControl : public Component, public HandlesHover, public HandlesPress, public HandlesSelection {
 public:
  Ref<UiGraphic> target;  // the image that shows the state
  UiStateColors colors;
  bool isInteractable = true;

  UiRect& rect() const { return *object().Get<UiRect>(); }
  // Its own flag and that of all groups above.
  bool AcceptsInput() const;
  bool IsSelected() const;

  void OnEnable() override;
  void OnDisable() override;
  void OnAfterFrame() override;
  void OnPointerEnter(const PointerEvent&) override { isHovered_ = true; }
  void OnPointerExit(const PointerEvent&) override { isHovered_ = false; }
  void OnPointerDown(const PointerEvent& event) override { isPressed_ = event.button == 0; }
  void OnPointerUp(const PointerEvent&) override { isPressed_ = false; }
  std::string Describe() const override { return AcceptsInput() ? "" : "disabled"; }

 private:
  Color StateColor() const;
  void ShowState(float fadeSeconds);
  bool isHovered_ = false, isPressed_ = false, isPale_ = false, isNew_ = false;
};

// A click event that reaches a button asks whether it accepts input; Press() does not.
class UiButton : public UiControl, public HandlesClick {
 public:
  Event<> onClick;
  void Press() { onClick.Raise(); }

  void OnPointerClick(const PointerEvent& event) override {
    if (event.button == 0 && AcceptsInput()) Press();
  }
};

// On or off, with a mark that is seen while it is on.
class UiToggle : public UiControl, public HandlesClick {
 public:
  Ref<UiGraphic> mark;
  Event<bool> onChange;

  // An empty box with its mark, square.
  static UiToggle& Add(UiRect& parent, std::string name);
  bool isOn() const { return isOn_; }
  void Set(bool on);
  void SetSilently(bool on);

  void OnEnable() override;
  void OnPointerClick(const PointerEvent& event) override {
    if (event.button == 0 && AcceptsInput()) Set(!isOn_);
  }
  std::string Describe() const override {
    return (isOn_ ? "on" : "off") + std::string(AcceptsInput() ? "" : ", disabled");
  }

 private:
  bool isOn_ = false;
};
