#include "RecordRules.h"

#include <gmock/gmock.h>

using testing::AllOf, testing::Contains, testing::EndsWith, testing::IsEmpty, testing::StartsWith;

TEST(RecordRules, NameWhatARecordLacks) {
  const Path folder = Path(CORVANE_SOURCE_DIR) / "content";
  const Resources resources({folder});
  Catalogues content = LoadCatalogues(resources);
  auto texts = WrittenTexts(resources);
  auto icons = PaintedIcons(folder);
  auto bodies = PaintedBodies(folder);
  EXPECT_THAT(FindRecordFaults(content, texts, icons, bodies), IsEmpty());

  icons.erase("Icons/cannon_42");
  std::erase_if(texts, [](const auto& text) { return text.key == "CHEST_NAME_CHEST_01"; });
  std::ranges::find(texts, "HARPOON_HUNTING_HARPOON", &LocalizationEntry::key)->english = "Spear";
  content.contracts.Find("week_sink")->title = "250 NPC gemisi batır";
  content.dailyMissions->pool[0].titleKey = "DAILY_REQ_HIT_WHALE";
  bodies.erase("Ships/skin_101");
  // As when somebody has taken a record out, or put one between the others.
  bodies["Ships/npc_3"] = "Silver Cutlass";
  bodies["Monsters/3"] = "Moonfin Shark";
  EXPECT_THAT(FindRecordFaults(content, texts, icons, bodies),
              AllOf(Contains("weapons/cannons.json: cannon_42: no recipe paints Icons/cannon_42"),
                    Contains("weapons/harpoons.json: hunting_harpoon: says \"Hunting Harpoon\", its text "
                             "HARPOON_HUNTING_HARPOON says \"Spear\""),
                    Contains("economy/chests.json: chest_01: no text has the key CHEST_NAME_CHEST_01"),
                    Contains(EndsWith("week_sink: \"250 NPC gemisi batır\" has no row in the phrases")),
                    Contains(EndsWith("hit_npc_1: no text has the key DAILY_REQ_HIT_WHALE")),
                    Contains("ships/skins.json: 101: no recipe paints Ships/skin_101"),
                    Contains(StartsWith("enemies/npcs.json: Black Tide Raiders: would look like ")),
                    Contains(StartsWith("enemies/monsters.json: Reefclaw Crab: would look like "))));
}

TEST(RecordRules, NameItemsThatForgotWhatTheyDo) {
  const Catalogues content = LoadCatalogues(Resources({Path(CORVANE_SOURCE_DIR) / "content"}));
  const TemporaryFolder changed;
  std::filesystem::create_directories(changed.path() / "economy");
  WriteFile(changed.path() / "economy/items.json",
            R"([{"itemId": "speed_stone"}, {"itemId": "strong_speed_stone", "speedMultiplier": 1.5},
                {"itemId": "patch"}, {"itemId": "bonus_map_green"}])");
  EXPECT_THAT(FindForgottenUses(content, changed.path()),
              testing::ElementsAre(StartsWith("economy/items.json: speed_stone: ")));
}
