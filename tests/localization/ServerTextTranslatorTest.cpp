#include "common/localization/ServerTextTranslator.h"

#include <gtest/gtest.h>

#include "Translated.h"
#include "common/localization/HudUi.h"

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
      {HudUi::Pack("{0} geldi.", "{0} is here.", {"Kaptan"}), "Kaptan is here."},
      {HudUi::Pack("{0} geldi.", "{0} is here.", {"Meşe Sandık"}), "Eichentruhe is here."},
  };
  for (const auto& [turkish, german] : cases) EXPECT_EQ(ServerTextTranslator::Translate(turkish), german);
}
