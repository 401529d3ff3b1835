#include "ui/UiControl.h"

#include <utility>

#include "ui/UiImage.h"

bool UiControl::AcceptsInput() const {
  if (!isInteractable || !IsRunning()) return false;
  for (const Object* at = &object(); at; at = at->parent()) {
    const auto* fade = at->Get<UiFade>();
    if (fade && fade->IsEnabled() && !fade->acceptsInput) return false;
  }
  return true;
}

bool UiControl::IsSelected() const {
  return Interface::Current().Selected() == &object();
}

Color UiControl::StateColor() const {
  Color color = colors.normal;
  if (!AcceptsInput())
    color = colors.disabled;
  else if (isPressed_)
    color = colors.pressed;
  else if (isHovered_)
    color = colors.hovered;
  else if (IsSelected())
    color = colors.selected;
  return color * colors.multiplier;
}

void UiControl::ShowState(float fadeSeconds) {
  if (target) target->FadeTint(StateColor(), fadeSeconds);
  const bool isOff = !AcceptsInput();
  if (std::exchange(isPale_, isOff) == isOff) return;
  for (UiGraphic* sign : object().GetAllBelow<UiGraphic>()) {
    if (sign == target.Get() || sign->isPointerTarget) continue;
    sign->FadeTint({1, 1, 1, isOff ? 0.45f : 1}, fadeSeconds);
  }
}

void UiControl::OnEnable() {
  ShowState(0);
  isNew_ = true;
}

void UiControl::OnDisable() {
  isHovered_ = isPressed_ = false;
}

// Its colours are given after it was made: they show at once, not from white.
void UiControl::OnAfterFrame() {
  ShowState(std::exchange(isNew_, false) ? 0 : colors.fadeSeconds);
}

// ---- Toggle

UiToggle& UiToggle::Add(UiRect& parent, std::string name) {
  UiRect& rect = UiRect::Add(parent, std::move(name));
  rect.sizeDelta = {26, 26};
  UiToggle& toggle = rect.object().Add<UiToggle>();
  toggle.target = rect.object().Add<UiImage>();
  UiRect& mark = UiRect::Add(rect, "Mark").Stretch();
  UiImage& image = mark.object().Add<UiImage>();
  image.isPointerTarget = false;
  toggle.mark = image;
  toggle.SetSilently(false);
  return toggle;
}

void UiToggle::OnEnable() {
  UiControl::OnEnable();
  SetSilently(isOn_);
}

void UiToggle::Set(bool on) {
  if (on == isOn_) return;
  SetSilently(on);
  onChange.Raise(on);
}

void UiToggle::SetSilently(bool on) {
  isOn_ = on;
  if (mark) mark->SetEnabled(on);
}
