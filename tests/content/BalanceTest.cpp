#include <gmock/gmock.h>

#include "balance/Career.h"
#include "balance/Laws.h"

namespace {

// What the check of the designers' tables says when nobody can play with them.
std::string Refusal(const std::function<void(Catalogues&)>& change) {
  Catalogues tables = LoadCatalogues(Resources({Path(CORVANE_SOURCE_DIR) / "content"}));
  change(tables);
  try {
    BrokenLaws(tables, PlayCareer(tables));
  } catch (const std::runtime_error& refusal) {
    return refusal.what();
  }
  return "";
}

}  // namespace

TEST(Balance, NamesWhatCaptainsMissOnTheirWay) {
  const auto onlyForPearls = [](std::string_view id) {
    return Refusal(
        [id](Catalogues& tables) { tables.market.Find(id)->currencyType = MarketCurrencyType::Pearl; });
  };
  for (const char* id : {"gold_deck_4", "gunner_support", "hunting_harpoon"})
    EXPECT_THAT(onlyForPearls(id), testing::HasSubstr(id));
  EXPECT_THAT(Refusal([](Catalogues& tables) {
                std::erase_if(*tables.rosters, [](const NpcSpawnEntry& row) { return row.mapNumber == 5; });
              }),
              testing::HasSubstr("enemies/rosters.json"));
  EXPECT_THAT(Refusal([](Catalogues& tables) {
                tables.harpoons = Catalogue<HarpoonDefinition>(tables.harpoons.File());
              }),
              testing::HasSubstr("weapons/harpoons.json"));
}
