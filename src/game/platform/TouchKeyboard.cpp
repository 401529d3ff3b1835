#include "game/platform/TouchKeyboard.h"

#include <array>

#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/windows/MobileControls.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/UiKit.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "ui/KeepsSelection.h"
#include "ui/UiLayout.h"
#include "ui/UiTextField.h"

namespace {

constexpr float kKey = 88, kGap = 6, kLine = 44;
constexpr Vec2 kSize = {12 * (kKey + kGap) + 26, 5 * (kKey + kGap) + kLine + 24};

using Rows = std::array<std::string_view, 4>;
constexpr Rows kTurkish = {"1234567890", "qwertyuıopğü", "asdfghjklşi", "zxcvbnmöç"},
               kLatin = {"1234567890", "qwertyuiop", "asdfghjkl", "zxcvbnm"},
               kSigns = {"1234567890", "!\"#$%&'()*", "+,/:;<=>?", "[\\]^`{|}~"};

class KeyCap : public Component, public HandlesPress {
 public:
  std::function<void()> press;
  void OnPointerDown(const PointerEvent&) override {
    Sibling<UiImage>()->FadeTint({0.7f, 0.75f, 0.9f, 1}, 0);
    press();
  }
  void OnPointerUp(const PointerEvent&) override { Sibling<UiImage>()->FadeTint({}, 0.15f); }
};

UiRect& AddCap(UiRect& row, std::string label, float width, std::function<void()> press) {
  UiImage& cap = UiKit::Img("Key" + label, row, "btn", true);
  cap.rect().sizeDelta = {width, kKey};
  UiKit::Txt("Label", cap.rect(), std::move(label), 30, UiKit::Text, {TextSide::Center, TextHeight::Middle})
      .rect()
      .Stretch();
  cap.object().Add<KeyCap>().press = std::move(press);
  return cap.rect();
}

// The bytes of the first character.
size_t FirstLength(std::string_view text) {
  size_t length = 1;
  while (length < text.size() && (text[length] & 0xC0) == 0x80) ++length;
  return length;
}

}  // namespace

void TouchKeyboard::Start(Program& program) {
  if (!program.showsInterface || !MobileControls::IsSupported()) return;
  UiCanvas& canvas = UiCanvas::AddOverScreen(program.scene, "TouchKeyboard", ScreenOrder::TouchKeyboard);
  program.scene.KeepAcrossScenes(canvas.object());
  canvas.followsPlayer = false;
  canvas.object().Add<TouchKeyboard>();
}

void TouchKeyboard::OnAfterFrame() {
  const Object* selected = Interface::Current().Selected();
  const auto* field = selected ? selected->Get<UiTextField>() : nullptr;
  const bool isWanted = MobileControls::Enabled() && field && field->HasKeyboard();
  if (isWanted != static_cast<bool>(board_)) {
    if (isWanted)
      Show(Page::Small);
    else
      board_->object().Destroy();
  }
  if (isWanted) line_->text = field->label->text;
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

  const Rows& letters = HudUi::Lang() == GameLanguage::Turkish ? kTurkish : kLatin;
  float down = kLine + 10;
  const auto addRow = [&]() -> UiRect& {
    UiRect& row = UiRect::Add(board.rect(), "Row");
    row.Put({0.5f, 1}, {0.5f, 1}, {0, -std::exchange(down, down + kKey + kGap)}, {kSize.x - 20, kKey});
    UiGroup& group = row.object().Add<UiGroup>();
    group.direction = UiGroup::Direction::Row;
    group.spacing = kGap;
    group.alignment = {0.5f, 0.5f};
    group.setsWidth = group.setsHeight = group.stretchesWidth = group.stretchesHeight = false;
    return row;
  };
  for (const std::string_view characters : page == Page::Signs ? kSigns : letters) {
    UiRect& row = addRow();
    for (std::string_view rest = characters; !rest.empty(); rest.remove_prefix(FirstLength(rest))) {
      std::string text(rest.substr(0, FirstLength(rest)));
      // The dotted i keeps its dot on a Turkish keyboard.
      if (page == Page::Capitals)
        text = text == "i" && HudUi::Lang() == GameLanguage::Turkish ? "İ" : ToUpper(text);
      AddKey(row, text, kKey, "", text);
    }
  }
  UiRect& last = addRow();
  AddPageKey(last, page == Page::Capitals ? "abc" : "ABC",
             page == Page::Capitals ? Page::Small : Page::Capitals);
  AddPageKey(last, page == Page::Signs ? "abc" : "#+=", page == Page::Signs ? Page::Small : Page::Signs);
  for (const char* sign : {"@", ".", "-", "_"}) AddKey(last, sign, 60, "", sign);
  AddKey(last, " ", 230, "", " ");
  AddKey(last, "←", 120, "Backspace", "");
  AddKey(last, "OK", 130, "Enter", "");
}

void TouchKeyboard::AddKey(UiRect& row, std::string label, float width, std::string key, std::string text) {
  AddCap(row, std::move(label), width,
         [this, key = std::move(key), text = std::move(text)] { Press(key, text); });
}

void TouchKeyboard::AddPageKey(UiRect& row, std::string label, Page page) {
  AddCap(row, std::move(label), 110, [this, page] { Show(page); });
}

void TouchKeyboard::Press(const std::string& key, const std::string& text) {
  Input& input = Input::Current();
  input.PressKey(key);
  input.Type(text);
  input.ReleaseKey(key);
  if (page_ == Page::Capitals && !text.empty()) Show(Page::Small);
}
