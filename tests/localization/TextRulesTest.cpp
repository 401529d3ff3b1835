#include "TextRules.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(TextRules, NameEachFaultWithFileAndRow) {
  const TemporaryFolder texts;
  const auto row = [](std::string_view key, std::string_view turkish, std::string_view german) {
    return "{" + std::string(key) + R"("turkish":")" + std::string(turkish) + R"(","german":")" +
           std::string(german) +
           R"(","english":"{0} a","portuguese":"{0} a","italian":"{0} a","french":"{0} a","spanish":"{0} a","romanian":"{0} a"})";
  };
  std::filesystem::create_directories(texts.path() / "localization");
  std::filesystem::create_directories(texts.path() / "phrases");
  std::filesystem::create_directories(texts.path() / "src/hud");
  WriteFile(texts.path() / "localization/a.json", "[" + row(R"("key":"A",)", "{0} b", "{0} b") + "]");
  WriteFile(texts.path() / "localization/b.json",
            "[" + row(R"("key":"B",)", "{0} b", "{1} b") + "," + row(R"("key":"A",)", "{0} b", "") + "]");
  WriteFile(texts.path() / "phrases/duels.json",
            "[" + row(R"("button":true,"names":[0,1],)", "{0} al", "{0} abholen, bitte") + "]");
  WriteFile(texts.path() / "phrases/guilds.json",
            "[" + row("", "{0} c", "<b>{0}</b> c") + "," + row("", "{0} al", "{0} holen") + "]");
  WriteFile(texts.path() / "ship-names.json",
            R"({"countries":[],"colors":[{"wood":""}],"classes":[],"flamas":[],"nouns":[]})");
  WriteFile(texts.path() / "src/hud/Ship.cpp", R"x(
// HudUi::L("a comment", "is none")
text = HudUi::L("{0} al", "Take {0}") + HudUi::L("gemi",
                                                 "ship");
constexpr Row kRows[] = {{"icon_sail", "{0} al", "Take {0}", "Yelken " "aç", "Set sail"}, {"a", "Icons/b"}};
L("A", "{0} b") + L("NO_KEY", "Yok") + L("B", "{0} adet b")
LocalizationManager::L("{0} al", "Take {0}") + HudUi::L("A", "{0} b")
)x");
  WriteFile(texts.path() / "src/hud/Shop.cpp", R"(L("{0} al", "Take {0}"))");
  EXPECT_THAT(
      FindTextFaults(texts.path(), texts.path() / "src"),
      ElementsAre(
          R"(localization/b.json, row 1, "B": German has the places {1}, Turkish {0})",
          R"(localization/b.json, row 2, "A": stands in localization/a.json, row 1 already)",
          R"(localization/b.json, row 2, "A": German is missing)",
          R"(phrases/duels.json, row 1, "{0} al": has no place {1} for a name)",
          R"(phrases/duels.json, row 1, "{0} al": German is 18 letters long, the button has room for 12)",
          R"(phrases/guilds.json, row 1, "{0} c": German has the tags </b> <b>, Turkish none)",
          R"(phrases/guilds.json, row 2, "{0} al": stands in phrases/duels.json, row 1 already)",
          R"(ship-names.json, colors, row 1: unknown member "wood")",
          R"(hud/Ship.cpp:3: "gemi", "ship" has no row in the phrases)",
          R"(hud/Ship.cpp:5: "Yelken aç", "Set sail" has no row in the phrases)",
          R"(hud/Ship.cpp:6: "B", "{0} adet b" has another Turkish in localization/)",
          R"(hud/Ship.cpp:6: "NO_KEY", "Yok" has no row in localization/)",
          R"(hud/Ship.cpp:7: "A", "{0} b" has no row in the phrases)",
          R"(hud/Ship.cpp:7: "{0} al", "Take {0}" has no row in localization/)",
          R"(hud/Shop.cpp:1: "{0} al", "Take {0}" has no row in localization/)"));
}
