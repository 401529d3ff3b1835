#include "common/content/NpcNames.h"

#include <gtest/gtest.h>

#include "engine/Program.h"

namespace {

TEST(NpcNames, PlayersSeeTheDisplayName) {
  Program program({.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}});
  const Program::Use use(program);

  EXPECT_EQ(NpcNames::Display(" red korsar "), "Crimson Corsairs");
  EXPECT_EQ(NpcNames::Display(" Ayşe "), " Ayşe ");

  const std::pair<const char*, const char*> texts[] = {
      {"Red Korsar", "Crimson Corsairs"},
      {"3 Red Korsar, sonra Kingu.", "3 Crimson Corsairs, sonra Abyssal Titan."},
      {"Admiral Red Korsar", "Admiral Bloodbrine"},
      {"red korsar, Red Korsarı, çRed Korsar", "red korsar, Red Korsarı, çRed Korsar"},
      {"", ""},
  };
  for (const auto& [text, shown] : texts) EXPECT_EQ(NpcNames::DisplayInText(text), shown);
}

}  // namespace
