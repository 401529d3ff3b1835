#include "common/localization/ServerTextTranslator.h"

#include <gtest/gtest.h>

#include "Translated.h"
#include "common/localization/HudUi.h"
#include "common/localization/TextPattern.h"
#include "common/localization/TextPlaces.h"

TEST(ServerTextTranslator, BringsTurkishTextsIntoThePlayersLanguage) {
  const Translated game(
      GameLanguage::English,
      {{.key = "GOLD", .turkish = "Altın", .english = "Gold"},
       {.key = "WON", .turkish = "{0} {1} kazandın.", .english = "You won {1}: {0}."},
       {.key = "WON_GOLD", .turkish = "{0} Altın kazandın.", .english = "{0} gold {is} yours."},
       {.key = "LIST", .turkish = "Liste:\n{0} bitti", .english = "List:\n{0} is done"},
       {.key = "BAD", .turkish = "{99999999999} kalan gün", .english = "?"},
       {.key = "MORE", .turkish = "Kalan {0}", .english = "{0} of {1} left"}});
  const std::pair<std::string_view, std::string_view> cases[] = {
      {" Altın ", " Gold "},
      {"5 Altın kazandın.", "5 gold {is} yours."},  // the row with more fixed text
      {"5 İnci kazandın.", "You won İnci: 5."},
      {"Bir Altın kazandın.", "Bir gold {is} yours."},
      {"Ali\r\nAltın", "Ali\nGold"},  // line by line where the whole is unknown
      {"\nAltın\n", "\nGold\n"},
      {"Liste:\nAltın bitti", "List:\nGold is done"},  // an argument that is a text itself
      {"Gold", "Gold"},
      {"Kalan 3", "Kalan 3"},  // the English has a place that the Turkish lacks
      {"", ""},
  };
  for (const auto& [turkish, english] : cases) EXPECT_EQ(ServerTextTranslator::Translate(turkish), english);
}

TEST(ServerTextTranslator, KnowsTheGamesTextsAndGoods) {
  const Translated game(GameLanguage::German);
  ServerTextTranslator::PrewarmAsync();
  const std::pair<std::string, std::string_view> cases[] = {
      {"Filo dolu.", "Die Flotte ist voll."},
      {"Kristal Nimeti 7 günlük aktif edildi.", "Kristallsegen ist aktiv. Tage: 7."},
      {"Ali kişisi Altın Sultan tasarımını kazandı!", "Ali hat das Design Goldsultan gewonnen!"},
      {"Demir Gülle x50 satın alındı.", "Eisenkugel x50 gekauft."},
      {"Bu kupa Seviye 3. Önce slotu en az Seviye 3 yap.",
       "Diese Trophäe hat Level 3. Bring erst den Slot auf mindestens Level 3."},
      {"Bugün Demir Gülle bedava!", "Bugün Eisenkugel bedava!"},
      {"+799 Patlayıcı Gülle", "+799 Sprengkugel"},
      {"+40 İnci\n❄ Snowman War Frigate tasarımı!", "+40 Perlen\n❄ Design Snowman War Frigate!"},
      {HudUi::Pack("[DUYURU] {0}", "[ANNOUNCEMENT] {0}", {"Ali"}), "[ANSAGE] Ali"},
      {HudUi::Pack("{0} geldi.", "{0} is here.", {"Meşe Sandık"}), "Eichentruhe is here."},
  };
  for (const auto& [turkish, german] : cases) EXPECT_EQ(ServerTextTranslator::Translate(turkish), german);
}

// Captains and guilds may be called like anything in the game, and a text may come by twice.
TEST(ServerTextTranslator, LeavesNamesAlone) {
  for (const auto& [languageName, language] : EnumEntries(GameLanguage{})) {
    const Translated game(language);
    const auto expectNames = [&](const LocalizationEntry& row, const auto& asTheServerSendsIt) {
      for (const std::string name : {"Barut", "Hunter", "Eylül", "Kaptan", "Demir Gülle"}) {
        std::vector<std::string> arguments(10, "7");
        for (const size_t place : row.names) arguments[place] = name;
        const std::string shown = *FillPlaces(row.In(language), arguments);
        EXPECT_EQ(ServerTextTranslator::Translate(asTheServerSendsIt(arguments)), shown) << languageName;
        if (row.key.empty() || !TextPattern::Make(row.In(language))) continue;
        EXPECT_EQ(ServerTextTranslator::Translate(shown), shown) << languageName;
      }
    };
    for (const LocalizationEntry& row : LocalizationManager::Instance()->database->entries) {
      if (row.names.empty()) continue;
      expectNames(row, [&](const auto& arguments) { return *FillPlaces(row.turkish, arguments); });
    }
    for (const LocalizationEntry& row : ReadTexts(game.program.resources, "texts/phrases")) {
      if (row.names.empty()) continue;
      expectNames(row,
                  [&](const auto& arguments) { return HudUi::Pack(row.turkish, row.english, arguments); });
    }
  }
}

TEST(ServerTextTranslator, LeavesWhatTheClientHasFinished) {
  const Translated game(GameLanguage::English);
  const std::string boarded = "You boarded Barut! You won 5 gold!";
  EXPECT_EQ(ServerTextTranslator::Translate(HudUi::Finished(boarded)), boarded);
}
