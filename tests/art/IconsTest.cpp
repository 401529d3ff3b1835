#include <gmock/gmock.h>

#include <regex>
#include <set>

#include "common/content/Catalogues.h"

namespace {

const Path kContent = Path(CORVANE_SOURCE_DIR) / "content";

std::set<std::string> PaintedIcons() {
  std::set<std::string> paths;
  for (const Path& file : ListFiles(kContent / "art/icons", ".json")) {
    const JsonValue sheet = JsonValue::Parse(ReadFile(file).value());
    for (const auto& icon : *sheet.Find("icons")->As<JsonValue::Object>()) {
      paths.insert(*sheet.Find("folder")->As<std::string>() + "/" + icon.first);
    }
  }
  return paths;
}

// Whatever the records show: members, defaults and lists of frames alike.
template <class... Catalogue>
std::set<std::string> IconsShownBy(const Catalogue&... catalogues) {
  std::string all;
  const auto add = [&all](const auto& catalogue) {
    if constexpr (requires { catalogue.begin(); }) {
      for (const auto& record : catalogue) all += ToJson(record);
    } else {
      all += ToJson(*catalogue);
    }
  };
  (add(catalogues), ...);
  const std::regex icon("\"((Icons|Ranks|Chests)/[^\"]+)\"");
  std::set<std::string> paths;
  for (std::sregex_iterator found(all.begin(), all.end(), icon), end; found != end; ++found) {
    paths.insert((*found)[1]);
  }
  return paths;
}

TEST(Icons, EveryRecordHasItsPicture) {
  const Catalogues all = LoadCatalogues(Resources({kContent}));
  const std::set<std::string> shown =
      IconsShownBy(all.sails, all.pirates, all.decks, all.ammunition, all.cannons, all.harpoons, all.items,
                   all.market, all.blackMarket, all.vipMarket, all.starterPacks, all.premiums,
                   all.coinPackages, all.auction, all.chests, all.bonusMaps, all.quests, all.trophies,
                   all.dailyMissions, all.battleRanks, all.ranks, all.castles);
  EXPECT_GT(shown.size(), 150u);
  const std::set<std::string> painted = PaintedIcons();
  std::vector<std::string> missing;
  std::ranges::set_difference(shown, painted, std::back_inserter(missing));
  EXPECT_THAT(missing, testing::IsEmpty());
}

}  // namespace
