#include "common/content/Catalogues.h"

#include <gmock/gmock.h>

#include "common/content/ContentLoader.h"

namespace {

const Path kContent = Path(CORVANE_SOURCE_DIR) / "content";

// The shipped content with one text replaced.
std::string FaultsOf(const std::string& file, const std::string& from, const std::string& to) {
  TemporaryFolder folder;
  std::filesystem::copy(kContent, folder.path(), std::filesystem::copy_options::recursive);
  const std::string text = ReadFile(kContent / file).value();
  EXPECT_NE(text.find(from), std::string::npos) << from;
  WriteFile(folder.path() / file, ReplaceAll(text, from, to));
  try {
    LoadCatalogues(Resources({folder.path()}));
    return {};
  } catch (const ContentError& error) {
    return error.what();
  }
}

TEST(Catalogues, ShippedContentLoads) {
  const Catalogues catalogues = LoadCatalogues(Resources({kContent}));
  const CannonDefinition* cannon = catalogues.cannons.Find("cannon_42");
  ASSERT_TRUE(cannon);
  EXPECT_EQ(cannon->nameKey, "CANNON_42");
  EXPECT_EQ(cannon->icon, "Icons/cannon_42");
  EXPECT_EQ(cannon->DamageWith(*catalogues.ammunition.Find("explosive")), 43);
  EXPECT_FALSE(catalogues.cannons.Find("CANNON_42"));
  EXPECT_EQ(catalogues.sails[0].nameKey, "SAIL_SQUARE_SAIL");
}

// Where only the last shot counts, one stronger captain keeps a newcomer from his quests. And many come: for
// contracts and the workshop any ship will do, and a day's quest sends everybody to the same ones.
TEST(Catalogues, FirstQuestsCountForAllWhoHitTheShip) {
  const Catalogues catalogues = LoadCatalogues(Resources({kContent}));
  for (const QuestDefinition& quest : catalogues.quests) {
    if (std::max(quest.requiredLevel, quest.recommendedLevel) > 2) continue;
    for (const QuestGoal& goal : quest.goals) {
      const auto crew = std::ranges::find(catalogues.npcs, goal.targetName, &NpcTemplate::npcName);
      // A pumpkin's piece of the puzzle is for the last shot.
      if (crew == catalogues.npcs.end() || crew->templateName == catalogues.halloween->pumpkinPrefab)
        continue;
      EXPECT_TRUE(crew->useDamageShareReward) << goal.targetName;
      EXPECT_TRUE(crew->isBoardableThoughShared) << goal.targetName;
    }
  }
}

TEST(Catalogues, FaultsNameFileEntryAndReason) {
  EXPECT_EQ(FaultsOf("weapons/cannons.json", "\"range\": 12.5", "\"range\": 18"),
            "weapons/cannons.json: cannon_42: range is 18, allowed are 1 to 15");
  EXPECT_EQ(FaultsOf("weapons/cannons.json", "\"cannon_48\"", "\"cannon_42\""),
            "weapons/cannons.json: cannon_42: this id is there twice");
  EXPECT_EQ(FaultsOf("ships/player.json", "\"explosive\"", "\"explosives\""),
            "ships/player.json: \"explosives\" is not in weapons/ammunition.json");
  EXPECT_EQ(FaultsOf("ships/sails.json", "\"flatSpeedBonus\": 20", "\"speed\": 20"),
            "ships/sails.json: entry 1: unknown member \"speed\"");
  EXPECT_EQ(FaultsOf("progression/quests.json", "\"requiredLevel\": 2, \"description\": \"25 NPC",
                     "\"requiredLevel\": -200000000, \"description\": \"25 NPC"),
            "progression/quests.json: lv2_test: requiredLevel is -200000000, allowed are 1 to 12\n"
            "progression/quests.json: level 2: must have exactly one level test, or nobody passes the level");
}

}  // namespace
