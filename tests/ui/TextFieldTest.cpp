#include "TestScreen.h"
#include "ui/UiDropdown.h"
#include "ui/UiTextField.h"

namespace {

class TextField : public Screen {
 protected:
  TextField() {
    field.onDeselected.Subscribe(field, [this] { events += "deselected "; });
    field.onEnd.Subscribe(field, [this](const std::string& text) { events += "end:" + text + ' '; });
    field.onSubmit.Subscribe(field, [this](const std::string& text) { events += "submit:" + text + ' '; });
  }
  void Type(std::string_view text) {
    input.Type(text);
    Frame();
  }
  void KeyWith(std::string_view modifier, std::string_view key) {
    input.PressKey(modifier);
    Key(key);
    input.ReleaseKey(modifier);
  }

  UiTextField& field = UiTextField::Add(canvas.rect(), "Name");
  std::string events;
};

// A slow frame gets many keys at once.
TEST_F(TextField, TakesKeysInTheirOrder) {
  Click(field.rect());
  const auto write = [this](std::string_view key, std::string_view text) {
    input.PressKey(key);
    input.Type(text);
    input.ReleaseKey(key);
  };
  write("G", "g");
  write("X", "x");
  input.PressKey("Backspace");
  write("U", "ü");
  write("L", "l");
  input.PressKey("Enter");
  Frame();
  EXPECT_EQ(events, "submit:gül end:gül deselected ");
}

TEST_F(TextField, EditsAsPeopleExpect) {
  Click(field.rect());
  EXPECT_TRUE(input.isTyping);
  Type("Gül Denizi");
  Key("Left");
  Key("Backspace");
  EXPECT_EQ(field.text(), "Gül Denii");
  KeyWith("LeftControl", "Left");
  KeyWith("LeftShift", "Home");
  EXPECT_EQ(field.SelectedText(), "Gül ");
  KeyWith("LeftControl", "X");
  EXPECT_EQ(field.text(), "Denii");
  Key("End");
  KeyWith("LeftControl", "V");
  EXPECT_EQ(field.text(), "DeniiGül ");
  KeyWith("LeftControl", "Backspace");
  EXPECT_EQ(field.text(), "");
  KeyWith("LeftControl", "Z");
  KeyWith("LeftControl", "Z");
  EXPECT_EQ(field.text(), "Denii");
  KeyWith("LeftControl", "Y");
  EXPECT_EQ(field.text(), "DeniiGül ");
  Key("Enter");
  EXPECT_EQ(std::exchange(events, {}), "submit:DeniiGül  end:DeniiGül  deselected ");
  EXPECT_FALSE(input.isTyping);
  Type("x");
  EXPECT_EQ(field.text(), "DeniiGül ");

  // A chat goes on writing after its line.
  field.onSubmit.Subscribe(field, [this](const std::string&) {
    field.Set("");
    field.Activate();
  });
  field.Activate();
  Frame();
  Key("Enter");
  EXPECT_EQ(events, "submit:DeniiGül  end: deselected ");
  EXPECT_TRUE(field.HasKeyboard() && input.isTyping);
  field.onEnd.Subscribe(field, [this](const std::string&) { field.Deactivate(); });
  Key("Enter");
  EXPECT_FALSE(field.HasKeyboard()) << "the last word counts";
}

TEST_F(TextField, TakesOnlyWhatItMay) {
  field.limit = 5;
  field.Activate();
  Frame();
  Type("şşş😀x");  // 3 + 2 units
  EXPECT_EQ(field.text(), "şşş😀");
  input.SetClipboardText("12a\n-3");
  field.isWholeNumber = true;
  KeyWith("LeftControl", "A");
  KeyWith("LeftControl", "V");
  EXPECT_EQ(field.text(), "123");
  field.isWholeNumber = false;
  field.filter = [](char32_t character) { return character == U'x' ? U'y' : U'\0'; };
  Type("axb");
  EXPECT_EQ(field.text(), "123y");
  field.isPassword = true;
  field.SetSilently("geheim");
  EXPECT_EQ(field.label->text, "•••••");
  KeyWith("LeftControl", "A");
  KeyWith("LeftControl", "C");
  EXPECT_EQ(input.ClipboardText(), "12a\n-3");
  field.filter = nullptr;
  input.SetClipboardText("Ali7\r\n");  // a whole line
  KeyWith("LeftControl", "V");
  EXPECT_EQ(field.text(), "Ali7");
}

TEST_F(TextField, GivesTheKeyboardBackHoweverItGoes) {
  const auto take = [this] { return std::exchange(events, {}); };
  Object& window = UiRect::Add(canvas.rect(), "Window").object();
  field.object().SetParent(&window);
  field.Activate();
  window.SetActive(false);
  EXPECT_EQ(take(), "end: deselected ");
  EXPECT_FALSE(input.isTyping);
  window.SetActive(true);
  field.Activate();
  Click(Vec2{1900, 1000});
  EXPECT_EQ(take(), "end: deselected ");
  field.Activate();
  Frame();
  Key("Escape");
  EXPECT_EQ(take(), "end: deselected ");
  field.Activate();
  EXPECT_TRUE(input.isTyping);
  window.Destroy();
  EXPECT_FALSE(input.isTyping);
  EXPECT_EQ(Interface::Current().Selected(), nullptr);
}

TEST_F(TextField, IsSelectedByTheMouse) {
  field.SetSilently("Kaptan Ömer Reis");
  Click(field.rect());
  const Rect text = field.label->rect().ScreenArea();
  const auto at = [&](int character) {
    return Vec2{text.min.x + field.label->Layout().CaretPlace(character).min.x + 1, text.Center().y};
  };
  Click(at(8));
  Click(at(8));
  EXPECT_EQ(field.SelectedText(), "Ömer");
  Click(at(8));
  EXPECT_EQ(field.SelectedText(), "Kaptan Ömer Reis");
  Frame(1);
  Press(at(0));
  MoveTo(at(6));
  Release();
  EXPECT_EQ(field.SelectedText(), "Kaptan");
}

TEST_F(TextField, ANumberIsReplacedByWhatOneTypesAfterAClick) {
  field.isWholeNumber = true;
  field.SetSilently("4100");
  Click(field.rect());
  Type("52");
  EXPECT_EQ(field.text(), "52");
  Frame(1);
  Click(field.rect());
  EXPECT_EQ(field.SelectedText(), "") << "the next click places the caret";
}

// Else the pearls of a gift would be more digits of its gold. Enter in another card may pay once more.
TEST_F(TextField, TabLeadsToTheNextOneOfItsCard) {
  UiRect& window = UiRect::Add(canvas.rect(), "Treasury");
  UiRect& gift = UiRect::Add(window, "Gift");
  UiTextField& gold = UiTextField::Add(gift, "Gold");
  UiTextField& closed = UiTextField::Add(gift, "Closed");
  UiTextField& pearls = UiTextField::Add(gift, "Pearls");
  UiTextField::Add(UiRect::Add(window, "Payment"), "Member");
  closed.isInteractable = false;
  gold.isWholeNumber = pearls.isWholeNumber = true;
  pearls.SetSilently("7");
  gold.Activate();
  Frame();
  Type("1000");
  Key("Tab");
  Type("50");
  Key("Tab");
  EXPECT_EQ(pearls.SelectedText(), "50") << "it is the last one, and more digits are another number";
  KeyWith("LeftShift", "Tab");
  EXPECT_EQ(gold.SelectedText(), "1000");
}

TEST_F(TextField, StandsBesideADropdown) {
  UiDropdown& dropdown = UiDropdown::Add(canvas.rect(), "Language");
  dropdown.rect().anchoredPosition = {400, 0};
  dropdown.SetOptions({"Türkçe", "English", "Português", "Deutsch"});
  std::vector<int> chosen;
  dropdown.onChange.Subscribe(dropdown, [&chosen](int value) { chosen.push_back(value); });
  Click(dropdown.rect());
  ASSERT_TRUE(dropdown.IsOpen());
  Click(*dropdown.object().FindBelow("Row3")->Get<UiRect>());
  EXPECT_FALSE(dropdown.IsOpen());
  EXPECT_EQ(dropdown.caption->text, "Deutsch");
  Click(dropdown.rect());
  Click(Vec2{5, 5});
  EXPECT_FALSE(dropdown.IsOpen());
  // Hidden, it still chooses.
  dropdown.object().SetActive(false);
  dropdown.Set(1);
  EXPECT_THAT(chosen, testing::ElementsAre(3, 1));
}

}  // namespace
