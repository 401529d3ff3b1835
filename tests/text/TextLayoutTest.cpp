#include "render/text/TextLayout.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Text.h"
#include "engine/Program.h"

namespace {

class Text : public testing::Test {
 protected:
  Program program{{.resourceFolders = {CORVANE_SOURCE_DIR "/build/art"}}};
  TextStyle style{.align = {.height = TextHeight::Top}};

  // What is printed, with a bar between the lines.
  static std::string Printed(const TextLayout& layout) {
    std::string printed;
    uint32_t line = 0;
    for (const auto& character : layout.characters) {
      for (; line < character.line; ++line) printed += '|';
      AppendCharacter(printed, character.code);
    }
    return printed;
  }
  std::string Print(std::string_view text, Vec2 box = {500, 500}) {
    return Printed(LayOutText(text, style, box));
  }
};

TEST_F(Text, ReadsItsTagsAndPrintsAllElse) {
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"<b>Ali</b> <color=#FF0000><size=80%>12</size></color>", "Ali 12"},
      {"a < b > c <3 <x> </y> <color=#GG0000> <size=big>",
       "a < b > c <3 <x> </y> <color=#GG0000> <size=big>"},
      {"<noparse><b>x</b></noparse><B>y</B>", "<b>x</b>y"},
      {"<noparse>no end <b>", "no end <b>"},
      {"<link=\"a>b\">go</link>", "go"},
      {"<b", "<b"},
      {"1\r\n2\n", "1|2"},
  };
  for (const auto& [text, printed] : cases) EXPECT_EQ(Print(text), printed) << text;
  style.readsTags = false;
  EXPECT_EQ(Print("<b>x</b>"), "<b>x</b>");
}

TEST_F(Text, OfPlayersStaysText) {
  for (const std::string_view written : {"<b>big</b>", "</noparse><b>x", "<no</noparse>parse><b>x",
                                         "<noparse><size=99>x", "</nopa</noparse>rse><b>x", "<</NoParse>"}) {
    EXPECT_EQ(Print(WithoutTags(written)), written);
    const TextLayout layout = LayOutText(WithoutTags(written), style, {900, 100});
    for (const auto& character : layout.characters) {
      EXPECT_EQ(character.size, style.size);
      EXPECT_EQ(character.glyph, &Fonts::Default()->Find(character.code, false)) << written;
    }
  }
}

TEST_F(Text, BreaksAtSpacesThenWithinWords) {
  const float word = MeasureText("limanda", style).x;
  EXPECT_EQ(Print("Gemiler limanda", {word, 100}), "Gemiler |limanda");
  EXPECT_EQ(Print("GemilerLimanda", {word, 100}).find('|'), 7u);
  EXPECT_EQ(Print("<nobr>Ali 1/3</nobr> x", {MeasureText("Ali 1", style).x, 100}).substr(0, 5), "Ali 1");
  EXPECT_EQ(MeasureText("Gemiler limanda", style, word).y, 2 * MeasureText("x", style).y);
  // A text fits where it was measured to fit.
  for (const std::string_view text : {"Ausrüstung", "Şimşek Ömer", "1.234 · 5 000 → ∞"}) {
    EXPECT_EQ(LayOutText(text, style, MeasureText(text, style)).lines.size(), 1u);
  }
}

TEST_F(Text, ShrinksOrShortensToFit) {
  const Vec2 room = MeasureText("Schiffsgestal", style);
  style.overflow = TextOverflow::Ellipsis;
  style.wraps = false;
  const TextLayout cut = LayOutText("Schiffsgestaltungen", style, room);
  EXPECT_THAT(Printed(cut), testing::EndsWith("…"));
  EXPECT_LE(cut.size.x, room.x + 0.02f);
  EXPECT_TRUE(cut.isShortened);
  style.minSize = 6;
  const TextLayout shrunk = LayOutText("Schiffsgestaltungen", style, room);
  EXPECT_EQ(Printed(shrunk), "Schiffsgestaltungen");
  EXPECT_GT(shrunk.textSize, 6);
  EXPECT_LE(shrunk.size.x, room.x + 0.02f);
  // Three lines where two have room.
  style = {.overflow = TextOverflow::Ellipsis, .align = {.height = TextHeight::Top}};
  EXPECT_EQ(Print("1\n2\n3", {100, MeasureText("1\n2", style).y}), "1|2…");
}

TEST_F(Text, TellsWhatLiesUnderAPoint) {
  const std::string text = "<link=\"Ömer\"><color=#4FC3F7>Ö</color></link>: <b>ş</b>x";
  const TextLayout layout = LayOutText(text, style, {300, 100});
  ASSERT_EQ(Printed(layout), "Ö: şx");
  const auto middle = [&](size_t i) {
    return layout.characters[i].pen + Vec2{layout.characters[i].advance / 2, 3};
  };
  ASSERT_TRUE(layout.LinkAt(middle(0)));
  EXPECT_EQ(*layout.LinkAt(middle(0)), "Ömer");
  EXPECT_FALSE(layout.LinkAt(middle(1)));
  EXPECT_EQ(layout.CharacterNear(middle(3)), 3);
  EXPECT_EQ(text.substr(layout.characters[3].source, 2), "ş");
  EXPECT_EQ(layout.CaretNear({1000, 50}), 5);
  EXPECT_EQ(layout.CaretNear({-10, 50}), 0);
}

TEST_F(Text, AlignsInItsBox) {
  style.align.side = TextSide::Right;
  style.align.height = TextHeight::Glyphs;
  const TextLayout layout = LayOutText("125", style, {200, 60});
  EXPECT_NEAR(layout.lines[0].right, 200, 0.01);
  EXPECT_NEAR(layout.Ink().Center().y, 30, 0.1);
  const auto baseLine = [this](std::string_view text) {
    return LayOutText(text, style, {200, 60}).characters[0].pen.y;
  };
  EXPECT_FLOAT_EQ(baseLine("Kriegsherr"), baseLine("ara")) << "they stand below each other in a list";
}

TEST_F(Text, HasAllGlyphsOfItsLanguages) {
  for (const std::string_view characters :
       {"ÇĞİÖŞÜçğıöşü", "ÃÕÂÊÔÁÉÍÓÚãõâêôàéíóú", "ÄÖÜßäöüẞ", "ÀÈÉÌÒÙàèéìòù", "ŒÆÇÉÈÊËÎÏÔÙÛŸœæçéèêëîïôùûÿ",
        "ÑÁÉÍÓÚÜ¿¡ñ", "ĂÂÎȘȚăâîșț", "·…—–−→•∞▼■□×✓"}) {
    for (size_t at = 0; at < characters.size();) {
      const char32_t character = NextCharacter(characters, at);
      EXPECT_TRUE(Fonts::Default()->Has(character, false) && Fonts::Default()->Has(character, true))
          << std::hex << static_cast<uint32_t>(character);
    }
  }
}

TEST_F(Text, HasTheSignsThatPeopleWrite) {
  EXPECT_EQ(&Fonts::Default()->Find(U'\u3400', false), &Fonts::Default()->Find(U'\U000E1000', false))
      << "a chat full of signs that no font has fills nobody's memory";
  const Glyph& lock = Fonts::Default()->Find(U'🔒', true);
  EXPECT_FALSE(lock.IsBlank());
  EXPECT_EQ(lock.face, Fonts::Load(Fonts::kTitles)->Find(U'🔄', false).face);
  EXPECT_EQ(MeasureText("\u26A0\uFE0F", style), MeasureText("\u26A0", style))
      << "how to draw it is no sign of its own";
}

TEST(TextWithoutFonts, IsBoxesOfKnownSize) {
  const Program program{{}};
  EXPECT_NEAR(MeasureText("abc", {.size = 10}).x, 18, 0.01);
}

}  // namespace
