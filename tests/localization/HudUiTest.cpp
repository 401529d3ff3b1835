#include "common/localization/HudUi.h"

#include <gtest/gtest.h>

#include "Translated.h"

TEST(HudUi, PacksATextForEveryLanguage) {
  const std::string won = HudUi::Pack("Toplam: ", "Total: ");
  const std::string bid = HudUi::Pack("Kalan: {0}", "Left: {0}",
                                      {"a\x01"
                                       "b"});
  const std::string spare = HudUi::Pack("Kalan: {0}", "Left: {0}");
  const std::string broken = HudUi::Pack("Kalan: {1}", "Left: {1}", {"5"});
  const struct {
    GameLanguage language;
    std::string_view packed, shown;
  } cases[] = {
      {GameLanguage::Turkish, won, "Toplam: "},
      {GameLanguage::English, won, "Total: "},
      {GameLanguage::French, won, "Total\u00A0: "},
      {GameLanguage::Spanish, bid, "Quedan: a b"},
      {GameLanguage::English, spare, "Left: {0}"},
      {GameLanguage::German, broken, "Left: {1}"},  // no such phrase: English, and the place has no argument
      {GameLanguage::German, "\x01", ""},
      {GameLanguage::German,
       "\x01"
       "alone",
       "alone"},
      {GameLanguage::German, "not \x01 packed", "not \x01 packed"},
  };
  for (const auto& [language, packed, shown] : cases) {
    const Translated game(language);
    EXPECT_EQ(HudUi::Unpack(packed), shown);
  }
}

TEST(HudUi, FindsAShownTextAgainInAnotherLanguage) {
  const Translated game(GameLanguage::English);
  using enum GameLanguage;
  HudUi::L("Filo", "Guild");
  HudUi::L("Filo", "Fleet");
  HudUi::L("İnci: ", "Pearl: ");
  EXPECT_EQ(HudUi::Retranslate("Guild", English, German), "Flotte");
  EXPECT_EQ(HudUi::Retranslate("Fleet", English, Turkish), "Filo") << "one Turkish text, two English ones";
  EXPECT_EQ(HudUi::Retranslate("FLEET", English, Portuguese), "FROTA");
  EXPECT_EQ(HudUi::Retranslate("Pearl: 5", English, German), std::nullopt);
}

TEST(HudUi, PutsThePercentSignWhereEachLanguageHasIt) {
  using enum GameLanguage;
  for (const auto& [language, text] : {std::pair{Turkish, "%27"},
                                       {English, "27%"},
                                       {Spanish, "27%"},
                                       {German, "27\u00A0%"},
                                       {French, "27\u00A0%"}}) {
    const Translated game(language);
    EXPECT_EQ(HudUi::Percent("27"), text);
  }
}

TEST(HudUi, IsTurkishOnAServer) {
  Program server({.showsInterface = false});
  const Program::Use use(server);
  EXPECT_EQ(HudUi::L("Gemi", "Ship"), "Gemi");
  EXPECT_EQ(HudUi::In("Gemi", "Ship", static_cast<GameLanguage>(8)), "Ship");
}
