#include "common/windows/WindowDrag.h"

#include <algorithm>

#include "common/windows/UIAudioManager.h"
#include "common/windows/UiKit.h"
#include "engine/Object.h"
#include "engine/Preferences.h"
#include "engine/Program.h"

namespace {

const UiCanvas* CanvasOf(const UiRect& rect) {
  return rect.object().GetUpwards<UiCanvas>();
}

// Keeps what was taken under the pointer.
void Follow(UiRect& rect, Vec2 start, const PointerEvent& event) {
  const UiCanvas* canvas = CanvasOf(rect);
  const float scale = std::max(canvas ? canvas->ScaleFactor() : 1, 0.01f);
  rect.anchoredPosition = start + (event.position - event.pressPosition) / scale;
}

// What brings the range from..to back to where it may be; the lower end wins when it is too large.
float WayBack(float from, float to, float least, float most) {
  return from < least ? least - from : to > most ? std::max(most - to, least - from) : 0;
}

}  // namespace

// ---- WindowDrag

void WindowDrag::OnPointerDown(const PointerEvent&) {
  if (target) target->object().MoveToEnd();
}

void WindowDrag::OnDragBegin(const PointerEvent&) {
  if (target) start_ = target->anchoredPosition;
}

void WindowDrag::OnDrag(const PointerEvent& event) {
  if (!target || ScreenPin::IsLocked(&target->object())) return;
  Follow(*target, start_, event);
  BringBack();
}

void WindowDrag::BringBack() const {
  const UiCanvas* nearest = target ? CanvasOf(*target) : nullptr;
  if (!nearest) return;
  const UiCanvas& canvas = nearest->Root();
  const auto handle = Sibling<UiRect>()->WorldCorners();
  const auto screen = canvas.rect().WorldCorners();
  const float kept = canvas.ScaleFactor() * 80;
  Vec2 way;
  if (handle[0].x > screen[2].x - kept)
    way.x = screen[2].x - kept - handle[0].x;
  else if (handle[2].x < screen[0].x + kept)
    way.x = screen[0].x + kept - handle[2].x;
  if (handle[0].y < screen[0].y)
    way.y = screen[0].y - handle[0].y;
  else if (handle[2].y > screen[2].y)
    way.y = screen[2].y - handle[2].y;
  if (way != Vec2{}) target->SetWorldPosition(target->WorldPosition() + way);
}

void DraggablePanelLite::OnDragBegin(const PointerEvent&) {
  start_ = Sibling<UiRect>()->anchoredPosition;
}

void DraggablePanelLite::OnDrag(const PointerEvent& event) {
  if (!ScreenPin::IsLocked(&object())) Follow(*Sibling<UiRect>(), start_, event);
}

// ---- ScreenPin

ScreenPin& ScreenPin::Attach(UiRect& target, std::string key, Vec2 buttonOffset) {
  if (auto* pin = target.object().Get<ScreenPin>()) return *pin;
  ScreenPin& pin = target.object().Add<ScreenPin>();
  pin.Init(std::move(key), buttonOffset);
  return pin;
}

bool ScreenPin::IsLocked(const Object* object) {
  const auto* pin = object ? object->GetUpwards<ScreenPin>() : nullptr;
  return pin && pin->locked_;
}

void ScreenPin::Init(std::string key, Vec2 buttonOffset) {
  key_ = std::move(key);
  const Preferences& preferences = Program::Current().preferences;
  UiRect& rect = *Sibling<UiRect>();
  locked_ = preferences.GetInt(KeyOf("locked")) == 1;
  if (locked_ && preferences.Has(KeyOf("x"))) {
    rect.anchoredPosition = {preferences.GetFloat(KeyOf("x")), preferences.GetFloat(KeyOf("y"))};
  }
  lockedPosition_ = rect.anchoredPosition;
  BuildButton(buttonOffset);
  Refresh();
}

void ScreenPin::BuildButton(Vec2 offset) {
  constexpr float kButtonSize = 26;
  UiImage& image = UiKit::Img("PinButton", *Sibling<UiRect>(), UiKit::Ready() ? "card" : "", true);
  image.rect().Put({1, 1}, {1, 1}, offset, {kButtonSize, kButtonSize});
  image.pointerMargins = {-8, -8, -3, -8};  // for fingers
  button_ = image;
  UiButton& button = image.object().Add<UiButton>();
  button.target = image;
  button.onClick.Subscribe(*this, [this] { ToggleLock(); });
  if (SpritePtr lock = Sprites::Load("HudV2/Icons/icon_lock")) {
    UiImage& icon = UiKit::Img("Icon", image.rect());
    icon.sprite = std::move(lock);
    icon.keepsAspect = true;
    icon.rect().Stretch(5, 5, 5, 5);
    icon_ = icon;
  } else {
    UiLabel& mark =
        UiKit::Txt("Label", image.rect(), "", 13, UiKit::Title, {TextSide::Center, TextHeight::Middle});
    mark.rect().Stretch();
    mark_ = mark;
  }
}

void ScreenPin::Refresh() {
  if (icon_) icon_->color = locked_ ? Color{1, 0.85f, 0.40f, 1} : Color{1, 1, 1, 0.45f};
  if (mark_) mark_->text = locked_ ? "■" : "□";
  if (button_) button_->color = locked_ ? Color{1, 0.95f, 0.80f, 1} : Color{1, 1, 1, 0.75f};
}

void ScreenPin::ToggleLock() {
  locked_ = !locked_;
  Preferences& preferences = Program::Current().preferences;
  preferences.SetInt(KeyOf("locked"), locked_ ? 1 : 0);
  if (locked_) {
    lockedPosition_ = Sibling<UiRect>()->anchoredPosition;
    preferences.SetFloat(KeyOf("x"), lockedPosition_.x);
    preferences.SetFloat(KeyOf("y"), lockedPosition_.y);
  }
  preferences.Save();
  UIAudioManager::PlayOpen();
  Refresh();
}

void ScreenPin::OnAfterFrame() {
  // Layouts and drags that moved it are undone.
  if (locked_) Sibling<UiRect>()->anchoredPosition = lockedPosition_;
}

// ---- KeepFullyOnScreen

void KeepFullyOnScreen::OnAfterFrame() {
  UiRect* rect = Sibling<UiRect>();
  const UiCanvas* canvas = rect ? CanvasOf(*rect) : nullptr;
  if (!canvas || !rect->Parent()) return;
  const UiRect& screen = canvas->Root().rect();
  Rect allowed = screen.Area().Grown(-margin);
  allowed.max.y -= kTopBar;
  Rect taken = {screen.ToLocal(rect->WorldPosition()), screen.ToLocal(rect->WorldPosition())};
  for (const Vec2 corner : rect->WorldCorners()) {
    const Vec2 at = screen.ToLocal(corner);
    taken = {{std::min(taken.min.x, at.x), std::min(taken.min.y, at.y)},
             {std::max(taken.max.x, at.x), std::max(taken.max.y, at.y)}};
  }
  const Vec2 way = {WayBack(taken.min.x, taken.max.x, allowed.min.x, allowed.max.x),
                    WayBack(taken.min.y, taken.max.y, allowed.min.y, allowed.max.y)};
  if (way == Vec2{}) return;
  rect->SetWorldPosition(rect->WorldPosition() + screen.ToWorld(way) - screen.ToWorld({}));
}
