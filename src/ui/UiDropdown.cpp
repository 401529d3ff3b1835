#include "ui/UiDropdown.h"

#include <algorithm>
#include <utility>

#include "engine/Input.h"
#include "ui/UiImage.h"

namespace {

constexpr int kListOrder = 30000;
constexpr float kListPad = 8;  // clear of the frame's corners

UiLabel& AddLabel(UiRect& parent, std::string name, std::string text) {
  UiLabel& label = UiRect::Add(parent, std::move(name)).object().Add<UiLabel>();
  label.text = std::move(text);
  label.style.size = 15;
  label.style.wraps = false;
  label.style.overflow = TextOverflow::Ellipsis;
  label.isPointerTarget = false;
  return label;
}

}  // namespace

UiDropdown& UiDropdown::Add(UiRect& parent, std::string name) {
  UiRect& rect = UiRect::Add(parent, std::move(name));
  rect.sizeDelta = {200, 36};
  UiDropdown& dropdown = rect.object().Add<UiDropdown>();
  UiImage& image = rect.object().Add<UiImage>();
  image.mode = SpriteMode::Sliced;
  dropdown.target = image;
  UiLabel& caption = AddLabel(rect, "Caption", "");
  caption.rect().Stretch(10, 0, 28, 0);
  dropdown.caption = caption;
  UiLabel& arrow = AddLabel(rect, "Arrow", "▼");
  arrow.style.size = 10;
  arrow.style.align.side = TextSide::Center;
  arrow.rect().Put({1, 0.5f}, {1, 0.5f}, {-8, 0}, {16, 16});

  Object& list = rect.object().AddChild("List");
  list.SetActive(false);
  dropdown.list = list.Add<UiRect>();
  list.Add<UiImage>().mode = SpriteMode::Sliced;
  UiCanvas::PutAbove(list, kListOrder);
  UiScroll& scroll = UiScroll::Add(*dropdown.list, "Rows");
  scroll.object().Get<UiRect>()->Stretch(kListPad, kListPad, kListPad, kListPad);
  UiGroup& rows = scroll.content->object().Add<UiGroup>();
  rows.stretchesHeight = false;
  scroll.content->object().Add<UiFitContent>().height = true;
  dropdown.scroll_ = scroll;
  return dropdown;
}

void UiDropdown::SetOptions(std::vector<std::string> options) {
  options_ = std::move(options);
  SetSilently(value_);
}

void UiDropdown::Set(int value) {
  const int before = value_;
  SetSilently(value);
  if (value_ != before) onChange.Raise(value_);
}

void UiDropdown::SetSilently(int value) {
  value_ = std::clamp(value, 0, std::max(0, static_cast<int>(options_.size()) - 1));
  if (!caption) return;
  if (options_.empty())
    caption->text.clear();
  else
    Say(*caption, value_);
}

void UiDropdown::Say(UiLabel& label, int number) const {
  const auto option = static_cast<size_t>(number);
  label.text = options_[option];
  if (option >= pictures.size()) return;
  constexpr Vec2 kSize = {24, 16};
  constexpr float kRoom = kSize.x + 8;
  const Object* before = label.object().Find("Picture");
  if (!before) {
    UiRect& words = label.rect();
    words.SetOffsets(words.OffsetMin() + Vec2{kRoom, 0}, words.OffsetMax());
    UiRect& place = UiRect::Add(words, "Picture").Put({0, 0.5f}, {0, 0.5f}, {-kRoom, 0}, kSize);
    place.object().Add<UiImage>().isPointerTarget = false;
    before = &place.object();
  }
  before->Get<UiImage>()->sprite = pictures[option];
}

// ---- The list

void UiDropdown::AddRow(Object& content, int number) {
  content.Build("Row" + std::to_string(number), [&](Object& row) {
    UiRect& place = row.Add<UiRect>();
    row.Add<UiLayoutItem>().preferred.y = rowHeight;
    UiImage& back = row.Add<UiImage>();
    back.color = number == value_ ? Color::Hex(0x5C86C0, 0.35f) : Color::Hex(0x5C86C0, 0.12f);
    UiButton& button = row.Add<UiButton>();
    button.target = back;
    button.colors.hovered = {1, 1, 1, 2.2f};
    button.onClick.Subscribe(*this, [this, number] {
      Close();
      Set(number);
    });
    UiLabel& label = AddLabel(place, "Label", "");
    label.rect().Stretch(8, 0, 8, 0);
    Say(label, number);
    if (caption) label.color = caption->color;
  });
}

void UiDropdown::Open() {
  if (IsOpen() || !list || !scroll_ || !AcceptsInput()) return;
  Object& content = scroll_->content->object();
  content.DestroyChildren();
  for (int i = 0; i < static_cast<int>(options_.size()); ++i) AddRow(content, i);

  // A press anywhere else closes the list.
  const UiCanvas& canvas = object().GetUpwards<UiCanvas>()->Root();
  blocker_ = canvas.object().Build("DropdownBlocker", [this](Object& blocker) {
    blocker.Add<UiRect>().Stretch();
    blocker.Add<UiImage>().color.a = 0;
    UiCanvas::PutAbove(blocker, kListOrder - 1);
    blocker.Add<UiButton>().onClick.Subscribe(*this, [this] { Close(); });
  });

  // Without a scrollbar the rows have its place.
  const bool scrolls = static_cast<int>(options_.size()) > mostRows;
  scroll_->viewport->Stretch(0, 0, scrolls ? 14.0f : 0.0f, 0);
  const float rows = static_cast<float>(std::clamp(static_cast<int>(options_.size()), 1, mostRows));
  const float height = rows * rowHeight + 2 * kListPad;
  // Upwards where the screen ends below.
  const float below = rect().ScreenArea().min.y;
  const bool opensUp = below < height * canvas.ScaleFactor();
  const float edge = opensUp ? 1 : 0;
  list->anchorMin = {0, edge};
  list->anchorMax = {1, edge};
  list->pivot = {0.5f, 1 - edge};
  list->anchoredPosition = {0, opensUp ? 2.0f : -2.0f};
  list->sizeDelta = {0, height};
  list->object().SetActive(true);
  Input::Current().isTyping = isOpen_ = true;
  Interface::Current().LayOutNow(list->object());
  if (value_ < static_cast<int>(content.children().size())) {
    scroll_->Show(*content.children()[static_cast<size_t>(value_)]->Get<UiRect>());
  }
}

void UiDropdown::Close() {
  if (!std::exchange(isOpen_, false)) return;
  Input::Current().isTyping = false;
  if (blocker_) blocker_->Destroy();
  if (list) list->object().SetActive(false);
}

void UiDropdown::OnAfterFrame() {
  UiControl::OnAfterFrame();
  if (IsOpen() && Input::Current().WentDown("Escape")) Close();
}

void UiDropdown::OnDisable() {
  UiControl::OnDisable();
  Close();
}

void UiDropdown::OnPointerClick(const PointerEvent& event) {
  if (event.button != 0 || !AcceptsInput()) return;
  if (IsOpen())
    Close();
  else
    Open();
}

std::string UiDropdown::Describe() const {
  return (options_.empty() ? "no options" : '"' + options_[static_cast<size_t>(value_)] + '"') +
         std::string(IsOpen() ? ", open" : "") + (AcceptsInput() ? "" : ", disabled");
}
