#include "ui/UiTextField.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "ui/UiImage.h"

namespace {

constexpr double kBlinkTime = 0.53;
constexpr size_t kMostUndo = 200;

std::u32string ToCharacters(std::string_view text) {
  std::u32string characters;
  for (size_t at = 0; at < text.size();) characters += NextCharacter(text, at);
  return characters;
}

std::string ToText(std::u32string_view characters) {
  std::string text;
  for (const char32_t character : characters) AppendCharacter(text, character);
  return text;
}

// The next one on its card, or the one before. On another card Enter may pay for something else.
UiTextField* Neighbour(const UiTextField& field, int step) {
  const auto& card = field.object().parent()->children();
  for (int at = field.object().SiblingIndex() + step; at >= 0 && at < std::ssize(card); at += step) {
    auto* next = card[static_cast<size_t>(at)]->Get<UiTextField>();
    if (next && next->AcceptsInput()) return next;
  }
  return nullptr;
}

}  // namespace

UiTextField& UiTextField::Add(UiRect& parent, std::string name) {
  UiRect& rect = UiRect::Add(parent, std::move(name));
  rect.sizeDelta = {200, 36};
  UiTextField& field = rect.object().Add<UiTextField>();
  UiImage& image = rect.object().Add<UiImage>();
  image.mode = SpriteMode::Sliced;
  field.target = image;
  UiRect& area = UiRect::Add(rect, "Area").Stretch(10, 4, 10, 4);
  area.object().Add<UiMask>().margin = 2;
  const auto addMark = [&area](std::string markName, Color color) {
    UiImage& mark = UiRect::Add(area, std::move(markName)).object().Add<UiImage>();
    mark.color = color;
    mark.isPointerTarget = false;
    mark.SetEnabled(false);
    return Ref<UiRect>(mark.rect());
  };
  const auto addLabel = [&area](std::string labelName, float alpha) {
    UiLabel& label = UiRect::Add(area, std::move(labelName)).Stretch().object().Add<UiLabel>();
    label.style.wraps = label.style.readsTags = false;
    label.style.size = 15;
    label.color.a = alpha;
    label.isPointerTarget = false;
    return Ref<UiLabel>(label);
  };
  field.selection_ = addMark("Selection", Color::Hex(0x3399FF, 0.45f));
  field.placeholder = addLabel("Placeholder", 0.6f);
  field.placeholder->style.overflow = TextOverflow::Ellipsis;
  field.placeholder->style.readsTags = true;
  field.label = addLabel("Text", 1);
  field.caretMark_ = addMark("Caret", Color::Hex(0xEBF2FF));
  return field;
}

// ---- The text

std::u32string UiTextField::Allowed(std::string_view text) const {
  std::u32string allowed;
  for (char32_t character : ToCharacters(text)) {
    if (character == U'\n' || character == U'\t') character = U' ';
    if (character < U' ' || character == 0x7F) continue;
    if (isWholeNumber && (character < U'0' || character > U'9') && !(character == U'-' && allowed.empty()))
      continue;
    if (filter) character = filter(character);
    if (character != 0) allowed += character;
  }
  return allowed;
}

void UiTextField::Set(std::string_view text) {
  const std::string before = text_;
  SetSilently(text);
  if (text_ != before) onChange.Raise(text_);
}

void UiTextField::SetSilently(std::string_view text) {
  text_ = limit > 0 ? Utf16Prefix(text, static_cast<size_t>(limit)) : text;
  characters_ = ToCharacters(text_);
  caret_ = anchor_ = static_cast<int>(characters_.size());
  undo_.clear();
  redo_.clear();
  Show();
}

void UiTextField::Change(State next) {
  caret_ = anchor_ = next.caret;
  characters_ = std::move(next.characters);
  text_ = ToText(characters_);
  Show();
  onChange.Raise(text_);
}

void UiTextField::Write(std::string_view text) {
  const int from = std::min(caret_, anchor_), to = std::max(caret_, anchor_);
  std::u32string written = Allowed(text);
  if (isWholeNumber && from > 0) std::erase(written, U'-');
  std::u32string rest = characters_;
  rest.erase(static_cast<size_t>(from), static_cast<size_t>(to - from));
  if (limit > 0) {
    const size_t room =
        static_cast<size_t>(limit) - std::min(Utf16Length(ToText(rest)), static_cast<size_t>(limit));
    written = ToCharacters(Utf16Prefix(ToText(written), room));
  }
  if (written.empty() && from == to) return;
  undo_.push_back({characters_, caret_});
  if (undo_.size() > kMostUndo) undo_.erase(undo_.begin());
  redo_.clear();
  rest.insert(static_cast<size_t>(from), written);
  Change({std::move(rest), from + static_cast<int>(written.size())});
}

void UiTextField::GoBack(std::vector<State>& from, std::vector<State>& to) {
  if (from.empty()) return;
  to.push_back({characters_, caret_});
  State state = std::move(from.back());
  from.pop_back();
  Change(std::move(state));
}

// ---- The keyboard

void UiTextField::Activate() {
  if (!AcceptsInput()) return;
  if (isReporting_) {
    comesBack_ = true;
    return;
  }
  Interface::Current().Select(&object());
  SelectPart(0, static_cast<int>(characters_.size()));
}

void UiTextField::Deactivate() {
  comesBack_ = false;
  if (!hasKeyboard_) return;
  if (IsRunning() && IsSelected()) return Interface::Current().Select(nullptr);
  // Hidden, it hears no events.
  OnDeselect();
  if (IsSelected()) Interface::Current().Select(nullptr);
}

void UiTextField::OnSelect() {
  if (hasKeyboard_ || !AcceptsInput()) return;
  hasKeyboard_ = true;
  activeSince_ = Clock::Current().FrameNumber();
  Input::Current().isTyping = true;
  onSelected.Raise();
}

void UiTextField::OnDeselect() {
  if (!std::exchange(hasKeyboard_, false)) return;
  Input::Current().isTyping = false;
  anchor_ = caret_;
  ShowCaret();
  isReporting_ = true;
  // Who hears of it first may empty the field.
  if (std::exchange(isSubmitting_, false)) onSubmit.Raise(std::string(text_));
  onEnd.Raise(text_);
  onDeselected.Raise();
  isReporting_ = false;
  if (std::exchange(comesBack_, false)) Activate();
}

void UiTextField::OnDisable() {
  UiControl::OnDisable();
  // Hidden or destroyed while the player was writing.
  Deactivate();
}

void UiTextField::OnAfterFrame() {
  UiControl::OnAfterFrame();
  // The key that brought the player here is not for the text.
  if (hasKeyboard_ && activeSince_ != Clock::Current().FrameNumber()) HandleKeys();
  ShowCaret();
}

void UiTextField::HandleKeys() {
  if (!AcceptsInput()) return Deactivate();
  const std::vector<KeyStroke> strokes = Input::Current().keyStrokes();
  for (const KeyStroke& stroke : strokes) {
    HandleKey(stroke.key, stroke.withShift, stroke.withControl);
    if (!hasKeyboard_) return;
    if (!stroke.text.empty()) Write(stroke.text);
  }
}

void UiTextField::HandleKey(const std::string& key, bool withShift, bool withControl) {
  const int end = static_cast<int>(characters_.size());
  const bool hasSelection = caret_ != anchor_;
  if (key == "Enter" || key == "KeypadEnter") {
    isSubmitting_ = true;
    Deactivate();
  } else if (key == "Escape") {
    Deactivate();
  } else if (key == "Tab") {
    if (UiTextField* next = Neighbour(*this, withShift ? -1 : 1))
      next->Activate();
    else if (isWholeNumber)
      SelectPart(0, end);  // what follows is another number, not more digits in this one
  } else if (key == "Left" || key == "Right") {
    const int step = key == "Left" ? -1 : 1;
    if (hasSelection && !withShift && !withControl)
      Move(step < 0 ? std::min(caret_, anchor_) : std::max(caret_, anchor_), false);
    else
      Move(withControl ? WordEdge(caret_, step) : caret_ + step, withShift);
  } else if (key == "Home" || key == "Up") {
    Move(0, withShift);
  } else if (key == "End" || key == "Down") {
    Move(end, withShift);
  } else if (key == "Backspace" || key == "Delete") {
    const int step = key == "Backspace" ? -1 : 1;
    if (!hasSelection) anchor_ = std::clamp(withControl ? WordEdge(caret_, step) : caret_ + step, 0, end);
    Write({});
  } else if (withControl && key == "A") {
    SelectPart(0, end);
  } else if (withControl && (key == "C" || key == "X")) {
    if (!hasSelection || isPassword) return;
    Input::Current().SetClipboardText(SelectedText());
    if (key == "X") Write({});
  } else if (withControl && key == "V") {
    Write(Input::Current().ClipboardText());
  } else if (withControl && key == "Z" && !withShift) {
    GoBack(undo_, redo_);
  } else if (withControl && (key == "Y" || key == "Z")) {
    GoBack(redo_, undo_);
  }
}

// ---- Caret and selection

void UiTextField::SelectPart(int from, int to) {
  const int end = static_cast<int>(characters_.size());
  anchor_ = std::clamp(from, 0, end);
  Move(to, true);
}

void UiTextField::Move(int to, bool selects) {
  caret_ = std::clamp(to, 0, static_cast<int>(characters_.size()));
  if (!selects) anchor_ = caret_;
  caretMoved_ = Clock::Current().UnscaledTime();
}

int UiTextField::WordEdge(int from, int step) const {
  const int end = static_cast<int>(characters_.size());
  const auto isWord = [this](int at) { return IsLetterOrDigit(characters_[static_cast<size_t>(at)]); };
  int at = from;
  const auto next = [&] { return step < 0 ? at - 1 : at; };
  while (next() >= 0 && next() < end && !isWord(next())) at += step;
  while (next() >= 0 && next() < end && isWord(next())) at += step;
  return at;
}

std::string UiTextField::SelectedText() const {
  const auto from = static_cast<size_t>(std::min(caret_, anchor_));
  return ToText(
      std::u32string_view(characters_).substr(from, static_cast<size_t>(std::abs(caret_ - anchor_))));
}

int UiTextField::CaretAt(const PointerEvent& event) const {
  if (!label) return 0;
  return label->Layout().CaretNear(label->rect().FromScreen(event.position) - label->rect().Area().min);
}

void UiTextField::OnPointerDown(const PointerEvent& event) {
  UiControl::OnPointerDown(event);
  if (event.button == 0 && hasKeyboard_) PutCaret(event);
}

void UiTextField::PutCaret(const PointerEvent& event) {
  // Who clicks a number wants another one, not more digits in it.
  const bool isFirstPress = activeSince_ == Clock::Current().FrameNumber();
  if (isWholeNumber && isFirstPress) return SelectPart(0, static_cast<int>(characters_.size()));
  Move(CaretAt(event), Input::Current().IsShiftHeld());
}

void UiTextField::OnDrag(const PointerEvent& event) {
  if (event.button == 0 && hasKeyboard_) Move(CaretAt(event), true);
}

void UiTextField::OnPointerClick(const PointerEvent& event) {
  if (event.button != 0 || !hasKeyboard_) return;
  // A finger has just chosen the field.
  if (event.pointer != PointerEvent::kMouse && activeSince_ == Clock::Current().FrameNumber())
    PutCaret(event);
  if (event.clicks < 2) return;
  if (event.clicks > 2 || isPassword) return SelectPart(0, static_cast<int>(characters_.size()));
  // From the word's first letter to behind its last one.
  const int behind = WordEdge(std::max(0, caret_ - 1), 1);
  SelectPart(WordEdge(behind, -1), behind);
}

// ---- What is seen

void UiTextField::Show() {
  if (label) label->text = isPassword ? ToText(std::u32string(characters_.size(), U'•')) : text_;
  if (placeholder) placeholder->SetEnabled(text_.empty());
  caretMoved_ = Clock::Current().UnscaledTime();
}

void UiTextField::ShowCaret() {
  if (!label || !caretMark_ || !selection_) return;
  const bool hasSelection = hasKeyboard_ && caret_ != anchor_;
  const double sinceMove = Clock::Current().UnscaledTime() - caretMoved_;
  const bool isLit = hasKeyboard_ && std::fmod(sinceMove, 2 * kBlinkTime) < kBlinkTime;
  caretMark_->object().Get<UiImage>()->SetEnabled(isLit);
  selection_->object().Get<UiImage>()->SetEnabled(hasSelection);

  // The text slides so that the caret is always seen; a text that nobody edits shows its beginning.
  UiRect& text = label->rect();
  const float width = text.Size().x;
  const TextLayout& layout = label->Layout();
  const float caret = layout.CaretPlace(caret_).min.x;
  float shift = 0;
  if (hasKeyboard_) {
    shift = std::clamp(text.anchoredPosition.x, -caret, width - caret);
    shift = std::min(0.0f, std::max(shift, width - std::max(width, layout.size.x + 1)));
  }
  text.anchoredPosition.x = shift;

  const auto place = [&](UiRect& mark, float from, float to) {
    const Rect line = layout.CaretPlace(caret_);
    mark.Put({0, 0}, {0, 0}, {from + shift, line.min.y}, {to - from, line.Height()});
  };
  place(*caretMark_, caret - 0.5f, caret + 1);
  const float other = layout.CaretPlace(anchor_).min.x;
  place(*selection_, std::min(caret, other), std::max(caret, other));
}

std::string UiTextField::Describe() const {
  return (isPassword ? std::to_string(characters_.size()) + " characters" : '"' + text_ + '"') +
         (hasKeyboard_ ? ", has the keyboard" : "") + (AcceptsInput() ? "" : ", disabled");
}
