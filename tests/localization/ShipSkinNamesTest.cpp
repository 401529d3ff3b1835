#include "common/localization/ShipSkinNames.h"

#include <gtest/gtest.h>

#include "Translated.h"

TEST(ShipSkinNames, PutsNamesTogetherInEachLanguage) {
  using enum GameLanguage;
  const Translated game(Turkish);
  const struct {
    std::string_view turkish;
    GameLanguage language;
    std::string_view name;
  } cases[] = {
      {"Kara Kraken Kalyonu", English, "Black Kraken Galleon"},
      {"Kara Kraken Kalyonu", German, "Galeone Schwarzer Kraken"},
      {"Sultan Kalyonu", French, "Galion du Sultan"},  // a title that ends like a class
      {"Sultan Kalyonu Firkateyni", Italian, "Fregata Galeone del Sultano"},
      {"Altın Martı", German, "Goldmöwe"},
      {"Mercan Denizatı", Spanish, "Caballito de Mar de Coral"},
      {"Altın Pusula", German, "Goldener Kompass"},  // a title, not a colour and a noun
      {"Kızıl Ejder", English, "Crimson Wyvern"},
      {"Brezilya", Romanian, "Brazilia"},
      {"Altın Kalyonu", English, "Altın Kalyonu"},
      {"Altın Deniz Martı", English, "Altın Deniz Martı"},
      {"Türkiye Kalyonu", English, "Türkiye Kalyonu"},
      {" Martı", English, " Martı"},
      {"Altın Martı", Turkish, "Altın Martı"},
      {"Altın Martı", static_cast<GameLanguage>(8), "Altın Martı"},
  };
  for (const auto& [turkish, language, name] : cases)
    EXPECT_EQ(ShipSkinNames::Localized(turkish, language), name);
}
