#include "game/platform/TouchKeyboard.h"

#include <algorithm>
#include <array>
#include <limits>
#include <utility>
#include <vector>

#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/windows/MobileControls.h"
#include "common/windows/PaysOnEnter.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "ui/KeepsSelection.h"
#include "ui/UiLayout.h"
#include "ui/UiTextField.h"

namespace {

constexpr float kKey = 88, kGap = 6, kLine = 44;
constexpr Vec2 kSize = {12 * (kKey + kGap) + 26, 5 * (kKey + kGap) + kLine + 24};

using Rows = std::array<std::string_view, 4>;
constexpr Rows kSigns = {"1234567890", "!\"#$%&'()*", "+,/:;<=>?", "[\\]^`{|}~"};
// In the languages' order.
constexpr Rows kLetters[kGameLanguages] = {{"1234567890", "qwertyuıopğü", "asdfghjklşi", "zxcvbnmöç"},
                                           {"1234567890", "qwertyuiop", "asdfghjkl", "zxcvbnm"},
                                           {"1234567890", "qwertyuiopãõ", "asdfghjklçáé", "zxcvbnmíóú"},
                                           {"1234567890", "qwertzuiopü", "asdfghjklöä", "yxcvbnmß"},
                                           {"1234567890", "qwertyuiopèé", "asdfghjklòà", "zxcvbnmùì"},
                                           {"1234567890", "azertyuiopéè", "qsdfghjklmàç", "wxcvbnêù"},
                                           {"1234567890", "qwertyuiopáé", "asdfghjklñíó", "zxcvbnmúü"},
                                           {"1234567890", "qwertyuiopăâ", "asdfghjklîșț", "zxcvbnm"}};

// Of all languages, each behind the letter that it belongs to. The capital of "ı" is the common "I".
constexpr std::string_view kAccents[] = {"aàáâãäăæ", "AÀÁÂÃÄĂÆ", "cç",     "CÇ",     "eèéêë", "EÈÉÊË",
                                         "gğ",       "GĞ",       "iıìíîï", "IİÌÍÎÏ", "nñ",    "NÑ",
                                         "oòóôõöœ",  "OÒÓÔÕÖŒ",  "sşșß",   "SŞȘ",    "tț",    "TȚ",
                                         "uùúûü",    "UÙÚÛÜ",    "yÿ",     "YŸ",     "!¡",    "?¿"};

UiTextField* ChosenField() {
  const Object* selected = Interface::Current().Selected();
  return selected ? selected->Get<UiTextField>() : nullptr;
}

class KeyCap : public Component, public HandlesPress {
 public:
  std::function<void(const PointerEvent&)> press;
  void OnPointerDown(const PointerEvent& event) override {
    Sibling<UiImage>()->FadeTint({0.7f, 0.75f, 0.9f, 1}, 0);
    // Another finger may just have left it.
    if (ChosenField()) press(event);
  }
  void OnPointerUp(const PointerEvent&) override { Sibling<UiImage>()->FadeTint({}, 0.15f); }
};

UiRect& AddCap(UiRect& row, std::string label, float width, std::function<void(const PointerEvent&)> press) {
  UiImage& cap = UiKit::Img("Key" + label, row, "btn", true);
  cap.rect().sizeDelta = {width, kKey};
  UiLabel& name = UiKit::Txt("Label", cap.rect(), std::move(label), 30, UiKit::Text,
                             {TextSide::Center, TextHeight::Middle});
  name.style.minSize = 14;
  name.rect().Stretch(6, 0, 6, 0);
  cap.object().Add<KeyCap>().press = std::move(press);
  return cap.rect();
}

UiGroup& InARow(UiRect& rect) {
  UiGroup& group = rect.object().Add<UiGroup>();
  group.direction = UiGroup::Direction::Row;
  group.spacing = kGap;
  group.alignment = {0.5f, 0.5f};
  group.setsWidth = group.setsHeight = group.stretchesWidth = group.stretchesHeight = false;
  return group;
}

std::vector<std::string> Characters(std::string_view text) {
  std::vector<std::string> characters;
  for (size_t at = 0; at < text.size();) AppendCharacter(characters.emplace_back(), NextCharacter(text, at));
  return characters;
}

// Where it keeps its dot.
std::string Capital(const std::string& letter) {
  return letter == "i" && HudUi::Lang() == GameLanguage::Turkish ? "İ" : ToUpper(letter);
}

}  // namespace

void TouchKeyboard::Start(Program& program) {
  if (!program.showsInterface || !MobileControls::IsSupported()) return;
  UiCanvas& canvas = UiCanvas::AddOverScreen(program.scene, "TouchKeyboard", ScreenOrder::TouchKeyboard);
  program.scene.KeepAcrossScenes(canvas.object());
  canvas.followsPlayer = false;
  canvas.object().Add<TouchKeyboard>();
}

bool TouchKeyboard::IsOpen() {
  const auto* keyboard = Scene::Current().First<TouchKeyboard>();
  return keyboard && keyboard->board_;
}

void TouchKeyboard::OnAfterFrame() {
  const UiTextField* field = ChosenField();
  const bool isWanted = MobileControls::Enabled() && field && field->HasKeyboard();
  if (isWanted != static_cast<bool>(board_)) {
    if (isWanted)
      Show(Page::Small);
    else
      board_->object().Destroy();
  }
  if (!isWanted) return;
  line_->text = field->label->text;
  FollowFinger();
}

// What belongs to the field, such as the button that sends it, stays free where it can.
float TouchKeyboard::AwayFromField() const {
  const Rect field = Interface::Current().Selected()->Get<UiRect>()->ScreenArea();
  const float place = field.Center().x / Input::Current().screenSize.x;
  return place < 0.35f ? 1 : place > 0.65f ? 0 : 0.5f;
}

void TouchKeyboard::Show(Page page) {
  page_ = page;
  if (board_) board_->object().Destroy();
  UiImage& board = UiKit::Img("Board", *Sibling<UiRect>(), "win_bg", true);
  const float side = AwayFromField();
  board.rect().Put({side, 0}, {side, 0}, {}, kSize);
  board.object().Add<KeepsSelection>();
  board_ = board.rect();
  UiLabel& line =
      UiKit::Txt("Line", board.rect(), "", 24, UiKit::Title, {TextSide::Center, TextHeight::Middle});
  line.style.readsTags = false;
  line.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -8}, {kSize.x - 60, kLine});
  line_ = line;

  const Rows& rows = page == Page::Signs ? kSigns : kLetters[static_cast<size_t>(HudUi::Lang())];
  float down = kLine + 10;
  const auto addRow = [&]() -> UiRect& {
    UiRect& row = UiRect::Add(board.rect(), "Row");
    row.Put({0.5f, 1}, {0.5f, 1}, {0, -std::exchange(down, down + kKey + kGap)}, {kSize.x - 20, kKey});
    InARow(row);
    return row;
  };
  for (const std::string_view characters : rows) {
    UiRect& row = addRow();
    for (const std::string& character : Characters(characters)) {
      const std::string text = page == Page::Capitals ? Capital(character) : character;
      AddKey(row, text, kKey, "", text);
    }
    if (characters == rows.back()) AddKey(row, "←", 120, "Backspace", "");
  }
  UiRect& last = addRow();
  AddPageKey(last, page == Page::Capitals ? "abc" : "ABC",
             page == Page::Capitals ? Page::Small : Page::Capitals);
  AddPageKey(last, page == Page::Signs ? "abc" : "#+=", page == Page::Signs ? Page::Small : Page::Signs);
  for (const char* sign : {"@", ".", "-", "_"}) AddKey(last, sign, 60, "", sign);
  AddKey(last, " ", 230, "", " ");
  AddCap(last, HudUi::L("Yapıştır", "Paste"), 150,
         [this](const PointerEvent&) { Press("", Input::Current().ClipboardText()); });
  AddCap(last, "▼", 90, [](const PointerEvent&) { Interface::Current().Select(nullptr); });
  AddCap(last, "OK", 130, [this](const PointerEvent&) { Finish(); });
}

void TouchKeyboard::AddKey(UiRect& row, std::string label, float width, std::string key, std::string text) {
  AddCap(row, std::move(label), width,
         [this, key = std::move(key), text = std::move(text)](const PointerEvent& event) {
           letter_ = {text,           event.pointer,         Clock::Current().UnscaledTime(),
                      event.position, ChosenField()->text(), key == "Backspace"};
           Press(key, text);
         });
}

void TouchKeyboard::AddPageKey(UiRect& row, std::string label, Page page) {
  AddCap(row, std::move(label), 110, [this, page](const PointerEvent&) { Show(page); });
}

void TouchKeyboard::Press(const std::string& key, const std::string& text) {
  Input& input = Input::Current();
  input.PressKey(key);
  input.Type(text);
  input.ReleaseKey(key);
  if (accents_) accents_->object().Destroy();
  if (page_ == Page::Capitals && !text.empty()) Show(Page::Small);
}

void TouchKeyboard::Finish() {
  if (ChosenField()->object().Get<PaysOnEnter>()) return Interface::Current().Select(nullptr);
  Press("Enter", "");
}

// ---- Accents

// It may also slide to one and leave there.
void TouchKeyboard::FollowFinger() {
  constexpr double kHoldTime = 0.5;
  const std::vector<Finger>& fingers = Input::Current().fingers;
  // Whoever touches something else goes on without an accent.
  const auto leaves = [this](const Finger& finger) {
    return finger.wentDown && !accents_->ScreenArea().Contains(finger.at);
  };
  if (accents_ && std::ranges::any_of(fingers, leaves)) accents_->object().Destroy();
  const auto finger = std::ranges::find(fingers, letter_.finger, &Finger::id);
  if (finger == fingers.end()) return;
  if (letter_.repeats && !finger->wentUp && Clock::Current().UnscaledTime() >= letter_.since + kHoldTime) {
    letter_.since += 0.07;
    return Press("Backspace", "");
  }
  if (!accents_ && !finger->wentUp && Clock::Current().UnscaledTime() >= letter_.since + kHoldTime) {
    ShowAccents();
    return;
  }
  if (!finger->wentUp) return;
  letter_.finger = PointerEvent::kMouse;
  if (!accents_) return;
  for (const auto& cap : accents_->object().children()) {
    if (!cap->Get<UiRect>()->ScreenArea().Contains(finger->at)) continue;
    return cap->Get<KeyCap>()->press({});
  }
}

void TouchKeyboard::ShowAccents() {
  letter_.since = std::numeric_limits<double>::infinity();  // once
  for (const std::string_view row : kAccents) {
    std::vector<std::string> accents = Characters(row);
    if (accents.front() != letter_.text) continue;
    accents.erase(accents.begin());
    const float width = static_cast<float>(accents.size()) * (kKey + kGap) + kGap;
    UiImage& strip = UiKit::Img("Accents", *board_, "win_bg", true);
    const Vec2 finger = board_->FromScreen(letter_.at) - board_->Area().min;
    strip.rect().Put({0, 0}, {0.5f, 0},
                     {std::clamp(finger.x, width / 2, kSize.x - width / 2), finger.y + kKey / 2 + kGap},
                     {width, kKey + 2 * kGap});
    InARow(strip.rect());
    accents_ = strip.rect();
    for (const std::string& accent : accents)
      AddCap(strip.rect(), accent, kKey, [this, accent](const PointerEvent&) { PressAccent(accent); });
    return;
  }
}

// It takes the place of its letter, where the field has taken that.
void TouchKeyboard::PressAccent(const std::string& accent) {
  Press(ChosenField()->text() == letter_.before ? "" : "Backspace", accent);
}
