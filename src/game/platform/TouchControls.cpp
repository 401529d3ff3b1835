#include "game/platform/TouchControls.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "common/windows/HudElements.h"
#include "common/windows/MobileControls.h"
#include "common/windows/ScreenOrder.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "game/hud/HudLayout.h"
#include "game/sea/SeaCameraController.h"
#include "game/sea/SeaPointer.h"
#include "ui/PointerEvent.h"
#include "ui/UiImage.h"
#include "ui/UiSlider.h"

namespace {

constexpr Vec2 kAttackAt = {-130, 120};
constexpr float kBarsLower = 165;
// What the thumbs' controls take the place of.
constexpr std::string_view kEmptied[] = {"ActionButtonRow", "HotbarPanel", "ZoomSlider"};

// Moves the view for as long as a finger pulls its knob.
class ViewStick : public Component, public HandlesPress, public HandlesDrag {
 public:
  static void AddTo(UiRect& canvas) {
    UiImage& base = HudUi::Img("ViewStick", canvas, "compass", {1, 1, 1, 0.75f}, false, true);
    base.rect().Put({0, 0}, {0.5f, 0.5f}, {160, 400}, {2 * kReach, 2 * kReach});
    UiImage& knob = HudUi::Img("Knob", base.rect(), "corner_button", {});
    knob.rect().sizeDelta = {92, 92};
    base.object().Add<ViewStick>().knob_ = knob.rect();
  }

  void OnPointerDown(const PointerEvent& event) override { Pull(event); }
  void OnDrag(const PointerEvent& event) override { Pull(event); }
  void OnPointerUp(const PointerEvent&) override { Release(); }
  void OnDragEnd(const PointerEvent&) override { Release(); }
  void OnDisable() override { Release(); }

 private:
  static constexpr float kReach = 105, kDeadZone = 0.15f;

  void Pull(const PointerEvent& event) {
    Vec2 pull = Sibling<UiRect>()->FromScreen(event.position) / kReach;
    if (pull.SquaredLength() > 1) pull = pull.Normalized();
    knob_->anchoredPosition = pull * kReach * 0.6f;
    SeaCameraController::SetExternalPanInput(pull.Length() > kDeadZone ? pull : Vec2{});
  }
  void Release() {
    if (knob_) knob_->anchoredPosition = {};
    SeaCameraController::SetExternalPanInput({});
  }

  Ref<UiRect> knob_;
};

// On each button for the thumb: the gaps between them belong to the nearest.
class TakesNearTouch : public Component, public FiltersPointer {
 public:
  static constexpr float kReach = 24;

  bool TakesPointerAt(Vec2 pixel) const override {
    const float own = Away(object(), pixel);
    return std::ranges::none_of(object().parent()->children(), [&](const auto& other) {
      return other->template Get<TakesNearTouch>() && Away(*other, pixel) < own;
    });
  }

 private:
  static float Away(const Object& element, Vec2 pixel) {
    return Distance(pixel, element.Get<UiRect>()->ScreenArea().Clamp(pixel));
  }
};

void Show(Object& object, bool isShown) {
  UiFade& fade = object.GetOrAdd<UiFade>();
  fade.alpha = isShown ? 1 : 0;
  fade.acceptsInput = fade.blocksPointer = isShown;
}

}  // namespace

void TouchControls::AddTo(UiRect& hud) {
  UiCanvas& canvas =
      UiCanvas::AddOverScreen(hud.object().scene(), "MobileControlsCanvas", ScreenOrder::TouchControls);
  canvas.followsPlayer = false;  // it is as large as thumbs are
  ViewStick::AddTo(canvas.rect());
  // The water shines through empty slots. It lies below all panels.
  UiImage& shade = HudUi::Img("Shade", hud, "Combat/soft_circle", {0.02f, 0.05f, 0.13f, 0.8f});
  shade.rect().Put({1, 0}, {0.5f, 0.5f}, kAttackAt, {1500, 1500});
  shade.object().MoveToFront();
  canvas.object().Add<TouchControls>().shade_ = shade.object();
}

void TouchControls::OnStart() {
  if (auto* layout = HudLayout::Instance()) layout->touchControls = *Sibling<UiRect>();
  MobileControls::ModeChanged().Subscribe(*this, [this] { FollowMode(); });
  FollowMode();
}

void TouchControls::FollowMode() {
  const bool isOn = MobileControls::Enabled();
  if (isOn && lent_.empty()) Take();
  if (!isOn) GiveBack();
  Show(object(), isOn);
  shade_->SetActive(isOn);
}

void TouchControls::Take() {
  Lend("AttackButton", {1, 0}, kAttackAt, 2);
  LendArc({"RepairButton", "CannonballPanelButton", "StopAttackButton"}, 160, 90, 180, 1.25f);
  LendArc({"BuffPanelButton", "ItemPanelButton", "HarpoonPanelButton", "BoardButton"}, 268, 90, 180, 1.25f);
  LendArc({"HotbarSlot4", "HotbarSlot3", "HotbarSlot2", "HotbarSlot1"}, 372, 134, 180, 1.2f);
  LendArc({"HotbarSlot8", "HotbarSlot7", "HotbarSlot6", "HotbarSlot5"}, 468, 143.4f, 180, 1.2f);
  MoveBars(-kBarsLower);
  for (const std::string_view row : kEmptied) {
    if (Object* emptied = scene().FindByName(row)) Show(*emptied, false);
  }
  if (auto* layout = HudLayout::Instance()) layout->Apply();
}

UiRect* TouchControls::Lend(std::string_view element, Vec2 anchor, Vec2 position, float scale) {
  Object* found = scene().FindByName(element);
  if (!found) return nullptr;
  UiRect& rect = *found->Get<UiRect>();
  lent_.push_back({rect, *found->parent(), found->SiblingIndex(), rect.anchorMin, rect.anchorMax, rect.pivot,
                   rect.anchoredPosition});
  found->SetParent(&object());
  found->SetLocalScale({scale, scale});
  found->Add<TakesNearTouch>();
  const float reach = -TakesNearTouch::kReach / scale;
  found->Get<UiImage>()->pointerMargins = {reach, reach, reach, reach};
  return &rect.Put(anchor, {0.5f, 0.5f}, position, rect.sizeDelta);
}

// The rows below them are gone.
void TouchControls::MoveBars(float up) {
  if (const Object* panel = scene().FindByName("BottomPanel")) panel->Get<UiRect>()->anchoredPosition.y += up;
}

void TouchControls::LendArc(std::initializer_list<std::string_view> elements, float radius, float from,
                            float to, float scale) {
  float angle = from;
  for (const std::string_view element : elements) {
    const float radians = angle * std::numbers::pi_v<float> / 180;
    Lend(element, {1, 0}, kAttackAt + Vec2{std::cos(radians), std::sin(radians)} * radius, scale);
    angle += (to - from) / static_cast<float>(elements.size() - 1);
  }
}

void TouchControls::GiveBack() {
  if (lent_.empty()) return;
  for (auto lent = lent_.rbegin(); lent != lent_.rend(); ++lent) {
    if (!lent->element || !lent->home) continue;
    UiRect& rect = *lent->element;
    rect.object().SetParent(lent->home.Get());
    rect.object().SetSiblingIndex(lent->place);
    rect.object().SetLocalScale({1, 1});
    rect.object().Remove(*rect.object().Get<TakesNearTouch>());
    rect.object().Get<UiImage>()->pointerMargins = {};
    rect.anchorMin = lent->anchorMin;
    rect.anchorMax = lent->anchorMax;
    rect.pivot = lent->pivot;
    rect.anchoredPosition = lent->position;
  }
  MoveBars(kBarsLower);
  lent_.clear();
  for (const std::string_view row : kEmptied) {
    if (Object* emptied = scene().FindByName(row)) Show(*emptied, true);
  }
  // Below the lowered bars there was no room for them.
  if (auto* layout = HudLayout::Instance()) layout->Apply();
}

void TouchControls::OnFrame() {
  if (MobileControls::Enabled()) Zoom();
}

void TouchControls::Zoom() const {
  constexpr float kZoomForEachInch = 0.6f;
  const auto& pinch = SeaPointer::Current().pinch;
  auto* camera = SeaCameraController::Instance();
  if (!pinch || pinch->change == 0 || !camera) return;
  const float zoom = camera->ZoomValue() + pinch->change / Input::Current().dotsPerInch * kZoomForEachInch;
  if (camera->zoomSlider) camera->zoomSlider->SetSilently(zoom);
  camera->SetZoomFromSlider(zoom);
}
