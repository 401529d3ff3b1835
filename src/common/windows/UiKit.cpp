#include "common/windows/UiKit.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "common/windows/HudElements.h"
#include "engine/Clock.h"
#include "engine/Object.h"

float UiKit::EaseOut(float share) {
  const float left = 1 - Clamp01(share);
  return 1 - left * left * left;
}

bool UiKit::Ready() {
  return Sprites::Exists("HudV2/Kit/win_bg");
}

SpritePtr UiKit::S(std::string_view name) {
  return Sprites::Load("HudV2/Kit/" + std::string(name));
}

std::string_view UiKit::SpriteFor(Variant variant) {
  switch (variant) {
    case Variant::Primary:
      return "btn_gold";
    case Variant::Danger:
      return "btn_red";
    case Variant::Success:
      return "btn_green";
    case Variant::Coin:
      return "btn_coin";
    default:
      return "btn";
  }
}

void UiKit::Set(UiImage* image, std::string_view sprite, bool sliced) {
  SpritePtr picture = image ? S(sprite) : nullptr;
  if (!picture) return;
  image->sprite = std::move(picture);
  image->mode = sliced ? SpriteMode::Sliced : SpriteMode::Simple;
  image->borderDivisor = 1;
  image->keepsAspect = !sliced;
  image->color = {};
}

// ---- New elements

UiImage& UiKit::Img(std::string name, UiRect& parent, std::string_view sprite, bool takesPointer) {
  UiImage& image = UiRect::Add(parent, std::move(name)).object().Add<UiImage>();
  if (!sprite.empty()) Set(&image, sprite);
  image.isPointerTarget = takesPointer;
  return image;
}

UiLabel& UiKit::Txt(std::string name, UiRect& parent, std::string text, float size, Color color,
                    TextAlign align) {
  return HudUi::Txt(std::move(name), parent, std::move(text), size, color, align);
}

UiButton& UiKit::Btn(std::string name, UiRect& parent, std::string text, Variant variant, OwnedCall onClick,
                     float fontSize) {
  UiImage& image = Img(std::move(name), parent, SpriteFor(variant), true);
  UiButton& button = image.object().Add<UiButton>();
  button.target = image;
  StyleButton(&button, variant);
  if (onClick.owner) button.onClick.Subscribe(*onClick.owner, std::move(onClick.call));
  if (text.empty()) return button;
  const Color color = variant == Variant::Primary ? Title : variant == Variant::Coin ? Ink : Text;
  UiLabel& label =
      Txt("Label", image.rect(), std::move(text), fontSize, color, {TextSide::Center, TextHeight::Middle});
  label.style.bold = variant == Variant::Coin;
  label.rect().Stretch(4, 0, 4, 0);
  label.style.minSize = std::max(9.0f, fontSize * 0.65f);
  return button;
}

UiTextField& UiKit::Input(std::string name, UiRect& parent, std::string hint, OwnedCall onEnter,
                          float fontSize) {
  UiTextField& field = UiTextField::Add(parent, std::move(name));
  StyleInput(&field);
  field.placeholder->text = std::move(hint);
  field.label->style.size = field.placeholder->style.size = fontSize;
  if (onEnter.owner)
    field.onSubmit.Subscribe(*onEnter.owner,
                             [call = std::move(onEnter.call)](const std::string&) { call(); });
  return field;
}

UiButton& UiKit::Tab(std::string name, UiRect& parent, std::string text, OwnedCall onClick, float fontSize) {
  UiButton& tab =
      Btn(std::move(name), parent, std::move(text), Variant::Normal, std::move(onClick), fontSize);
  Choose(&tab, false);
  return tab;
}

void UiKit::Choose(UiButton* tab, bool isChosen) {
  if (!tab) return;
  Set(tab->object().Get<UiImage>(), isChosen ? "tab_on" : "tab");
  auto* label = tab->object().GetBelow<UiLabel>(Object::Which::All);
  if (!label) return;
  label->color = isChosen ? Title : Text;
  label->style.bold = isChosen;
}

UiLabel& UiKit::Counter(UiButton& tab) {
  auto& label = *tab.object().GetBelow<UiLabel>(Object::Which::All);
  label.style.align.side = TextSide::Left;
  label.rect().Stretch(12, 0, 40, 0);
  UiLabel& number = Txt("Number", tab.target->rect(), "", 13, Sub, {TextSide::Right, TextHeight::Middle});
  number.rect().Stretch(0, 0, 10, 0);
  return number;
}

UiScroll& UiKit::Scroll(std::string name, UiRect& parent) {
  UiScroll& scroll = UiScroll::Add(parent, std::move(name));
  StyleScroll(&scroll);
  return scroll;
}

// ---- Elements that are there

void UiKit::StyleButton(UiButton* button, Variant variant) {
  if (!button) return;
  auto* image = dynamic_cast<UiImage*>(button->target.Get());
  if (!image) image = button->object().Get<UiImage>();
  Set(image, SpriteFor(variant));
  button->colors = {.normal = {1, 1, 1, 1},
                    .hovered = {1.18f, 1.18f, 1.22f, 1},
                    .pressed = {0.82f, 0.86f, 0.95f, 1},
                    .selected = {1, 1, 1, 1},
                    .disabled = {0.40f, 0.42f, 0.48f, 0.45f},
                    .multiplier = 1,
                    .fadeSeconds = 0.12f};
  button->object().GetOrAdd<SmoothButton>();
}

void UiKit::StyleScrollbar(UiScrollbar* bar) {
  if (!bar) return;
  Set(bar->object().Get<UiImage>(), "track");
  if (bar->handle) Set(bar->handle->object().Get<UiImage>(), "handle");
  bar->colors.hovered = {1.15f, 1.15f, 1.20f, 1};
  bar->colors.pressed = {0.85f, 0.90f, 1.00f, 1};
  bar->colors.fadeSeconds = 0.12f;
  if (bar->isVertical) bar->rect().sizeDelta.x = 10;
}

void UiKit::StyleScroll(UiScroll* scroll) {
  if (!scroll) return;
  scroll->elasticity = 0.08f;
  scroll->inertia = 0.12f;
  scroll->wheelStep = 0;
  StyleScrollbar(scroll->verticalBar.Get());
  StyleScrollbar(scroll->horizontalBar.Get());
  scroll->object().GetOrAdd<SmoothScroll>();
}

void UiKit::StyleInput(UiTextField* field) {
  if (!field) return;
  Set(field->object().Get<UiImage>(), "input");
  if (field->placeholder) field->placeholder->color = {0.55f, 0.63f, 0.76f, 0.7f};
  if (field->label) field->label->color = Text;
}

void UiKit::StyleDropdown(UiDropdown* dropdown) {
  if (!dropdown) return;
  Set(dropdown->object().Get<UiImage>(), "input");
  if (dropdown->caption) dropdown->caption->color = Text;
  if (!dropdown->list) return;
  Set(dropdown->list->object().Get<UiImage>(), "win_bg");
  StyleScrollbar(dropdown->list->object().GetBelow<UiScrollbar>(Object::Which::All));
}

void UiKit::StyleSlider(UiSlider* slider) {
  if (!slider) return;
  if (const Object* background = slider->object().Find("Background"))
    Set(background->Get<UiImage>(), "track");
  if (slider->fill) Set(slider->fill->object().Get<UiImage>(), "handle");
  if (slider->handle) Set(slider->handle->object().Get<UiImage>(), "handle");
}

// ---- SmoothButton

namespace {
constexpr float kHoverScale = 1.035f, kPressScale = 0.965f;
}

bool SmoothButton::AcceptsInput() const {
  const auto* control = Sibling<UiControl>();
  return !control || control->AcceptsInput();
}

void SmoothButton::OnPointerEnter(const PointerEvent&) {
  over_ = true;
  target_ = AcceptsInput() ? kHoverScale : 1;
}

void SmoothButton::OnPointerExit(const PointerEvent&) {
  over_ = false;
  target_ = 1;
}

void SmoothButton::OnPointerDown(const PointerEvent&) {
  if (AcceptsInput()) target_ = kPressScale;
}

void SmoothButton::OnPointerUp(const PointerEvent&) {
  target_ = over_ && AcceptsInput() ? kHoverScale : 1;
}

void SmoothButton::OnDisable() {
  target_ = current_ = 1;
  object().SetLocalScale({1, 1});
}

void SmoothButton::OnFrame() {
  if (std::abs(current_ - target_) < 0.0005f) return;
  current_ += (target_ - current_) * Approach(18, Clock::Current().UnscaledStep());
  object().SetLocalScale({current_, current_});
}

// ---- SmoothScroll

void SmoothScroll::OnWheel(const PointerEvent& event) {
  const auto* scroll = Sibling<UiScroll>();
  const float range = scroll ? scroll->Range().y : 0;
  if (range <= 1) return;
  place_ = scroll->content->anchoredPosition;
  const float start = target_ >= 0 ? target_ : scroll->Position().y;
  target_ = Clamp01(start + event.wheel * 90 / range);
}

void SmoothScroll::OnAfterFrame() {
  auto* scroll = Sibling<UiScroll>();
  if (target_ < 0 || !scroll || !scroll->content) return;
  if (Distance(scroll->content->anchoredPosition, place_) > 0.5f) {
    target_ = kIdle;
    return;
  }
  const Vec2 position = scroll->Position();
  const float next = position.y + (target_ - position.y) * Approach(14, Clock::Current().UnscaledStep());
  scroll->SetPosition({position.x, next});
  place_ = scroll->content->anchoredPosition;
  if (std::abs(next - target_) < 0.001f) target_ = kIdle;
}
