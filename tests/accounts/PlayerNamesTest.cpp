#include "game/accounts/PlayerNames.h"

#include <gtest/gtest.h>

#include "common/PlayerText.h"

TEST(PlayerText, IsHarmlessToWhoeverReadsIt) {
  const std::pair<const char*, const char*> cases[] = {
      {" Merhaba\r\ndünya\x1B ", "Merhaba  dünya"},
      {"<color=red>Kaptan</color>", "‹color=red>Kaptan‹/c"},
      {"Twenty characters, and one more", "Twenty characters, a"},
      {"An end that is blank        .", "An end that is blank"},
      {"Nineteen characters😀", "Nineteen characters"},
      {" \n", ""},
  };
  for (const auto& [typed, kept] : cases) EXPECT_EQ(PlayerText(typed, 20), kept);
}

TEST(PlayerNames, AreCleanedAndChecked) {
  const struct {
    const char* typed;
    std::optional<std::string> kept;  // by a rename
    std::string atLogin;
  } cases[] = {
      {"Kara Martı", "Kara Martı", "Kara Martı"},
      {"  Ali ", "Ali", "Ali"},
      {"Al", std::nullopt, "Player7"},
      {"Şi_-", "Şi_-", "Şi_-"},
      {"Ali!", std::nullopt, "Ali"},
      {"Kaptan<b>\n😀Ali", std::nullopt, "KaptanbAli"},
      {"A  &  B  C", std::nullopt, "A B C"},
      {"中村 九郎", "中村 九郎", "中村 九郎"},
      {"- - _", std::nullopt, "Player7"},
      {"", std::nullopt, "Player7"},
      {"\u00A0\t ", std::nullopt, "Player7"},
      {"Fifteen letters and more", "Fifteen letters ", "Fifteen letters "},
      {"Only the first 16!", "Only the first 1", "Only the first 1"},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(NormalizePlayerName(each.typed), each.kept) << each.typed;
    EXPECT_EQ(SanitizeLoginName(each.typed, 7), each.atLogin) << each.typed;
  }
  EXPECT_EQ(SanitizeLoginName("!", 990000001), "Player990000001");
  EXPECT_EQ(SanitizeLoginName("!", 0), "Player");
}
