#include "common/windows/TooltipUI.h"

#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/localization/ServerTextTranslator.h"
#include "common/windows/HudElements.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/UiKit.h"
#include "engine/Input.h"
#include "engine/Routine.h"
#include "engine/Scene.h"

namespace {

constexpr float kWidth = 280, kHeaderHeight = 26, kPad = 12;

UiLabel& AddText(UiRect& parent, std::string name, float size, Color color, bool bold) {
  UiLabel& label = UiKit::Txt(std::move(name), parent, "", size, color, {TextSide::Left, TextHeight::Top});
  label.style.bold = bold;
  label.style.wraps = true;
  label.style.overflow = TextOverflow::Shown;
  label.style.characterSpacing = 0;
  return label;
}

// Along the parent's upper edge.
void PlaceLine(UiRect& rect, float left, float right, float top, float height) {
  rect.anchorMin = {0, 1};
  rect.anchorMax = {1, 1};
  rect.pivot = {0.5f, 1};
  rect.SetOffsets({left, -top - height}, {-right, -top});
}

// Gives a text its place when there is one, and says where the next begins.
float PlaceText(UiLabel& label, const std::string& text, float top, float gap) {
  label.text = text;
  label.object().SetActive(!IsBlank(text));
  if (IsBlank(text)) return top;
  const float height = label.PreferredHeight(kWidth - 2 * kPad);
  PlaceLine(label.rect(), kPad, kPad, top, height);
  return top + height + gap;
}

}  // namespace

TooltipUI& TooltipUI::AddTo(UiRect& canvas) {
  Object& object = canvas.object().Build("Tooltip", [](Object& made) {
    UiRect& rect = made.Add<UiRect>().Put({0.5f, 0.5f}, {0, 1}, {}, {kWidth, 120});
    UiCanvas& own = made.Add<UiCanvas>();
    own.hasOwnOrder = true;
    own.order = ScreenOrder::Tooltip;
    auto& tooltip = made.Add<TooltipUI>();
    tooltip.fade_ = made.Add<UiFade>();

    UiRect& panel = UiKit::Img("Panel", rect, "win_bg").rect().Stretch();
    UiRect& header = UiKit::Img("Header", panel, "win_title").rect();
    PlaceLine(header, 0, 0, 0, kHeaderHeight);
    UiImage& icon = HudUi::Img("Information", header, "Icons/icon_help", {});
    icon.rect().Put({1, 0.5f}, {1, 0.5f}, {-6, 0}, {16, 16});
    icon.SetEnabled(icon.sprite != nullptr);
    UiLabel& caption = UiKit::Txt("InfoText", panel, "", 13, UiKit::Title);
    PlaceLine(caption.rect(), 10, 30, 0, kHeaderHeight);
    caption.style.characterSpacing = 1.5f;
    tooltip.header_ = caption;
    tooltip.title_ = AddText(panel, "Title", 17, UiKit::Title, true);
    tooltip.body_ = AddText(panel, "Body", 14, UiKit::Text, false);
    tooltip.Hide();
  });
  return *object.Get<TooltipUI>();
}

TooltipUI* TooltipUI::Instance() {
  return Scene::Current().First<TooltipUI>();
}

void TooltipUI::RequestShow(std::string title, std::string body, UiRect* beside, int pointer) {
  if (IsBlank(title) && IsBlank(body)) return;
  beside_ = beside;
  pointer_ = pointer;
  pending_.Stop();
  pending_ = ShowLater(std::move(title), std::move(body));
}

Routine TooltipUI::ShowLater(std::string title, std::string body) {
  if (showDelay > 0) co_await RealSeconds{showDelay};
  Show(title, body);
}

void TooltipUI::Show(const std::string& title, const std::string& body) {
  header_->text = HudUi::L("Bilgi", "Info");
  const float below = PlaceText(*body_, body, PlaceText(*title_, title, kHeaderHeight + 8, 6), 0);
  Sibling<UiRect>()->sizeDelta = {kWidth, below + kPad};
  fade_->alpha = 1;
  isVisible_ = true;
  FollowPointer();
}

void TooltipUI::Hide() {
  pending_.Stop();
  isVisible_ = false;
  if (!fade_) return;  // the whole canvas goes
  fade_->alpha = 0;
  fade_->acceptsInput = fade_->blocksPointer = false;
}

void TooltipUI::RefreshIfShowing(const std::string& title, const std::string& body) {
  if (!isVisible_) return;
  if (IsBlank(title) && IsBlank(body)) return Hide();
  Show(title, body);
}

void TooltipUI::OnDisable() {
  Hide();
}

void TooltipUI::OnAfterFrame() {
  if (isVisible_) FollowPointer();
}

Vec2 TooltipUI::PlaceOf(int pointer) {
  const Input& input = Input::Current();
  const auto finger = std::ranges::find(input.fingers, pointer, &Finger::id);
  return finger == input.fingers.end() ? input.mouse : finger->at;
}

void TooltipUI::FollowPointer() {
  UiRect& box = *Sibling<UiRect>();
  const UiRect& canvas = *box.Parent();
  const Vec2 size = box.Size();
  const Rect screen = canvas.Area();
  // The whole box stays on the canvas.
  const Rect allowed = {screen.min + size * box.pivot, screen.max - size * (Vec2{1, 1} - box.pivot)};
  const Vec2 pointer = canvas.FromScreen(PlaceOf(pointer_));
  Vec2 place = pointer + cursorOffset;
  if (beside_) place.x = canvas.FromScreen(beside_->ScreenArea().max).x + size.x * box.pivot.x;
  // Near the lower edge it stands above the pointer, and not on what it explains; above a finger always,
  // because the hand covers what lies below.
  if (pointer_ != PointerEvent::kMouse || place.y < allowed.min.y)
    place.y = pointer.y - cursorOffset.y + size.y;
  box.SetLocalPosition(allowed.Clamp(AboveBars(allowed.Clamp(place))));
}

Vec2 TooltipUI::AboveBars(Vec2 place) const {
  constexpr float kGap = 6;
  const UiRect& box = *Sibling<UiRect>();
  std::vector<Rect> bars;
  for (const TooltipsAbove* bar : scene().All<TooltipsAbove>())
    bars.push_back(bar->Sibling<UiRect>()->ScreenArea());
  if (std::ranges::none_of(bars, [at = PlaceOf(pointer_)](const Rect& bar) { return bar.Contains(at); }))
    return place;
  std::ranges::sort(bars, {}, [](const Rect& bar) { return bar.min.y; });
  for (const Rect& bar : bars) {
    const UiRect& canvas = *box.Parent();
    const Rect taken = {canvas.FromScreen(bar.min), canvas.FromScreen(bar.max)};
    const Vec2 corner = place - box.pivot * box.Size();
    if (Rect::FromSize(corner, box.Size()).Overlaps(taken)) place.y += taken.max.y + kGap - corner.y;
  }
  return place;
}

// ---- Trigger

void ItemTooltipTrigger::SetContent(std::string newTitle, std::string newBody) {
  title = std::move(newTitle);
  body = std::move(newBody);
  shownIn_ = HudUi::Lang();
  if (TooltipUI* tooltip = isPointedAt_ ? TooltipUI::Instance() : nullptr)
    tooltip->RefreshIfShowing(title, body);
}

void ItemTooltipTrigger::ShowLanguage() {
  const GameLanguage before = std::exchange(shownIn_, HudUi::Lang());
  if (before == shownIn_) return;
  for (std::string* text : {&title, &body}) {
    auto now = HudUi::Retranslate(*text, before, shownIn_);
    *text = now ? std::move(*now) : ServerTextTranslator::Translate(*text);
  }
}

void ItemTooltipTrigger::OnPointerEnter(const PointerEvent& event) {
  isPointedAt_ = true;
  if (TooltipUI* tooltip = TooltipUI::Instance())
    tooltip->RequestShow(title, body, beside.Get(), event.pointer);
}

void ItemTooltipTrigger::OnDisable() {
  isPointedAt_ = false;
  if (TooltipUI* tooltip = TooltipUI::Instance()) tooltip->Hide();
}
