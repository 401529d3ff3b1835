#include <gtest/gtest.h>

#include "common/content/Databases.h"
#include "common/content/QuestGoalDisplay.h"
#include "game/economy/MarketRules.h"
#include "game/progression/DailyMissionText.h"
#include "game/progression/TrophyText.h"
#include "localization/Translated.h"

namespace {

TEST(ProgressionTexts, NameGoalsAsPlayersKnowThem) {
  const Translated english(GameLanguage::English);
  using enum QuestGoalType;
  const std::pair<QuestGoal, const char*> goals[] = {
      {{.goalType = KillNPC, .targetName = "Red Korsar"}, "Sink Crimson Corsairs"},
      {{.goalType = ReachCoord, .targetName = "1/1:BE 26"}, "Reach coordinate: 1/1:BE 26"},
      {{.goalType = ProgressEvent, .targetName = "hit_npc"}, "Hit NPC ships"},
      {{.goalType = ProgressEvent, .targetName = "kill:Gloomtide"}, "Defeat Gloomtide"},
      {{.goalType = ProgressEvent, .targetName = "??"}, "Complete objective"},
  };
  for (const auto& [goal, text] : goals) EXPECT_EQ(QuestGoalDisplay::Action(goal), text);
  EXPECT_EQ(VipRotation::Format(25h), "1d 1h");
  EXPECT_EQ(VipRotation::Format(-5s), "1m");
}

TEST(ProgressionTexts, MissionsSayHowMany) {
  const Translated turkish(GameLanguage::Turkish);
  using Mission = DailyMissionDefinition::Mission;
  const std::pair<Mission, const char*> missions[] = {
      {{.requirementKey = "Sink: Red Korsar ", .count = 1500}, "1.500 adet Crimson Corsairs batır"},
      {{.requirementKey = "no_such_key", .count = 3}, "no_such_key x3"},
      {{.count = 3, .titleKey = "NO_SUCH_KEY", .titleFallback = "{0} gemi {7"}, "{0} gemi {7"},
  };
  for (const auto& [mission, text] : missions) EXPECT_EQ(DailyMissionText::Title(mission), text);
}

TEST(ProgressionTexts, TrophiesSayWhatTheyDo) {
  EXPECT_EQ(TrophyText::FormatValue(999.5f), "999,5");
  EXPECT_EQ(TrophyText::FormatValue(1500.7f), "1.500");
  const Translated turkish(GameLanguage::Turkish);
  const TrophyDefinition& trophy = *TrophyDatabase::GetTrophy("t_dutchman_lantern");
  EXPECT_EQ(TrophyText::Effect(trophy, 4), "Hız +%5");
  EXPECT_EQ(TrophyText::Effect(trophy, 5), "");
  const std::pair<int32_t, const char*> levels[] = {
      {0, "<color=#E8C872>Ödül: </color>Hız +%1\n<color=#A7B0B8>Maks. (Sv.5): Hız +%5</color>"},
      {4, "<color=#E8C872>Şu an: </color>Hız +%4\n<color=#A7B0B8>Sonraki seviye: Hız +%5</color>"},
      {5, "<color=#E8C872>Şu an: </color>Hız +%5\n<color=#A7B0B8>Maksimum seviyede</color>"},
  };
  for (const auto& [level, text] : levels) EXPECT_EQ(TrophyText::Levels(trophy, level), text);
  EXPECT_NE(TrophyText::Requirement(trophy.unlockRequirements[1]).find("Serpent Empress"), std::string::npos);
}

}  // namespace
