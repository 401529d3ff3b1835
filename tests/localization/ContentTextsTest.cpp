#include <gtest/gtest.h>

#include <map>

#include "Translated.h"
#include "base/Text.h"
#include "common/content/Catalogues.h"

// What the designers name in Turkish has a row in the texts, under the key by which the interface asks for
// it.
TEST(ContentTexts, EveryRecordSpeaksAllLanguages) {
  const Translated game(GameLanguage::Turkish);
  std::map<std::string_view, std::string_view> turkishByKey;
  for (const LocalizationEntry& entry : LocalizationManager::Instance()->database->entries) {
    turkishByKey[entry.key] = entry.turkish;
  }
  const auto expect = [&](const std::string& key, const std::string& turkish) {
    if (key.empty() || turkish.empty()) return;
    EXPECT_EQ(turkishByKey[key], turkish) << key;
  };

  const Catalogues& content = Content();
  const auto expectNames = [&](const auto& records) {
    for (const auto& record : records) expect(record.nameKey, record.displayName);
  };
  const auto expectGoods = [&](const auto& market) {
    expectNames(market);
    for (const MarketItemDefinition& item : market) expect(item.descriptionKey, item.description);
  };
  expectNames(content.sails);
  expectNames(content.pirates);
  expectNames(content.ammunition);
  expectNames(content.cannons);
  expectNames(content.harpoons);
  expectNames(content.items);
  expectNames(content.auction);
  expectGoods(content.market);
  expectGoods(content.blackMarket);
  expectGoods(content.vipMarket);

  for (const QuestDefinition& quest : content.quests) {
    expect("QUEST_NAME_" + ToUpper(quest.questId), quest.displayName);
    expect("QUEST_DESC_" + ToUpper(quest.questId), quest.description);
  }
  for (const TrophyShelfDefinition& shelf : content.trophyShelves) {
    expect("TROPHY_SHELF_" + shelf.shelfId, shelf.displayName);
  }
  for (const TrophyDefinition& trophy : content.trophies) {
    expect("TROPHY_NAME_" + trophy.trophyId, trophy.displayName);
    EXPECT_TRUE(turkishByKey.contains("TROPHY_STAT_" + std::string(EnumName(trophy.statKey))))
        << trophy.trophyId;
    for (const TrophyRequirement& requirement : trophy.unlockRequirements) {
      if (requirement.requirementKey.starts_with("hit:")) continue;
      expect("TROPHY_REQ_" + ToUpper(requirement.requirementKey), requirement.displayText);
    }
  }
  for (const auto& castle : content.castles->castles)
    expect("CASTLE_NAME_" + ToUpper(castle.id), castle.displayName);
  for (const auto& skill : content.castles->skills) {
    expect("CASTLE_SKILL_" + ToUpper(skill.id), skill.displayName);
    expect("CASTLE_DESC_" + ToUpper(skill.id), skill.description);
  }
  for (const auto& map : content.bonusMaps->maps) expect("BONUSMAP_NAME_" + ToUpper(map.id), map.displayName);
  for (const BattleRankDefinition& rank : content.battleRanks) {
    expect("BATTLE_RANK_NAME_" + std::to_string(rank.rankId), rank.rankName);
  }
  for (const RankDefinition& rank : content.ranks)
    expect("RANK_NAME_" + std::to_string(rank.rankId), rank.rankName);
  for (const ChestDefinition& chest : content.chests)
    expect("CHEST_NAME_" + ToUpper(chest.chestId), chest.displayName);
}

TEST(ContentTexts, RanksAreNamedInThePlayersLanguage) {
  const Translated game(GameLanguage::German);
  EXPECT_EQ(Content().battleRanks.Find(1)->Name(), "Grünschnabel");
  EXPECT_EQ(Content().ranks.Find(12)->Name(), "Matrose");
}
