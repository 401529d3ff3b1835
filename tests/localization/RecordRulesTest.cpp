#include "RecordRules.h"

#include <gmock/gmock.h>

#include "common/localization/LocalizationDatabase.h"

using testing::AllOf, testing::Contains, testing::IsEmpty;

TEST(RecordRules, NameWhatARecordLacks) {
  const Path folder = Path(CORVANE_SOURCE_DIR) / "content";
  const Resources resources({folder});
  const Catalogues content = LoadCatalogues(resources);
  auto texts = LocalizationDatabase::Load(resources).entries;
  auto icons = PaintedIcons(folder);
  EXPECT_THAT(FindRecordFaults(content, texts, icons), IsEmpty());

  icons.erase("Icons/cannon_42");
  std::erase_if(texts, [](const auto& text) { return text.key == "CHEST_NAME_CHEST_01"; });
  std::ranges::find(texts, "HARPOON_HUNTING_HARPOON", &LocalizationEntry::key)->english = "Spear";
  EXPECT_THAT(FindRecordFaults(content, texts, icons),
              AllOf(Contains("weapons/cannons.json: cannon_42: no recipe paints Icons/cannon_42"),
                    Contains("weapons/harpoons.json: hunting_harpoon: says \"Hunting Harpoon\", its text "
                             "HARPOON_HUNTING_HARPOON says \"Spear\""),
                    Contains("economy/chests.json: chest_01: no text has the key CHEST_NAME_CHEST_01")));
}

TEST(RecordRules, NameItemsThatForgotWhatTheyDo) {
  const Catalogues content = LoadCatalogues(Resources({Path(CORVANE_SOURCE_DIR) / "content"}));
  const TemporaryFolder changed;
  std::filesystem::create_directories(changed.path() / "economy");
  WriteFile(changed.path() / "economy/items.json",
            R"([{"itemId": "speed_stone"}, {"itemId": "strong_speed_stone", "speedMultiplier": 1.5},
                {"itemId": "patch"}, {"itemId": "bonus_map_green"}])");
  EXPECT_THAT(FindForgottenUses(content, changed.path()),
              testing::ElementsAre(testing::StartsWith("economy/items.json: speed_stone: ")));
}
