#include "game/accounts/PlayerNames.h"

#include <gtest/gtest.h>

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
