#include "game/economy/view/MarketWindowV2.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"
#include "ui/UiTextField.h"

namespace {

using testing::HasSubstr;
using testing::Not;

TEST(MarketWindow, KnowsWhatKindOfGoodsAnOfferIs) {
  const Program program{{.resourceFolders = {CORVANE_SOURCE_DIR "/content"}}};
  using Cat = MarketWindowV2::Cat;
  const std::pair<const char*, Cat> cases[] = {
      {"gold_deck_2", Cat::Deck},  {"ship_skin_301", Cat::Country}, {"ship_skin_101", Cat::Skin},
      {"iron_shot", Cat::Ammo},    {"cannon_42", Cat::Cannon},      {"rig_sail", Cat::Sail},
      {"premium_7", Cat::Premium}, {"powder", Cat::Usable},         {"corsairharpoon", Cat::Harpoon},
      {"pearl_pack_1", Cat::Pack}, {"gunner_support", Cat::Other}};
  for (const auto& [id, cat] : cases) EXPECT_EQ(MarketWindowV2::CategoryOf(id), cat) << id;
}

class Market : public Screen {
 protected:
  Market() {
    window.Open();
    Frames(2);
  }
  MarketWindowV2& window = MarketWindowV2::AddTo(scene);
  std::string Cards() const { return scene.Describe(scene.FindByName("Grid")); }
};

TEST_F(Market, ShowsACategoryAndWhatIsSearchedFor) {
  EXPECT_THAT(Cards(), HasSubstr("Card_iron_shot"));
  EXPECT_THAT(Cards(), HasSubstr("Card_cannon_30"));
  OnScreen<UiTextField>("Search").Set("demir");
  Frame();
  EXPECT_THAT(Cards(), HasSubstr("Card_iron_shot"));
  EXPECT_THAT(Cards(), Not(HasSubstr("Card_cannon_30")));
  OnScreen<UiTextField>("Search").Set("nothing like it");
  Frame();
  EXPECT_THAT(Cards(), Not(HasSubstr("Card_")));
  EXPECT_TRUE(scene.FindByName("Empty")->IsActive());

  window.Close();
  window.Open();
  Frame();
  EXPECT_THAT(Cards(), HasSubstr("Card_cannon_30")) << "yesterday's search is over";
}

TEST_F(Market, BeginsEachListAtItsTopAndKeepsThePlaceInOneThatIsRefreshed) {
  constexpr double kWeek = 7 * 86'400;
  auto& cards = OnScreen<UiScroll>("Cards");
  const auto scrolled = [&] {
    cards.SetPosition({0, 0.5f});
    return cards.Position().y;
  };
  const float place = scrolled();
  ASSERT_LT(place, 0.9f);
  Frame(kWeek);  // brings other offers
  Frame();
  EXPECT_NEAR(cards.Position().y, place, 0.01f);

  const std::pair<const char*, std::function<void()>> others[] = {
      {"search", [this] { OnScreen<UiTextField>("Search").Set("a"); }}, {"opened again", [this] {
                                                                           window.Close();
                                                                           window.Open();
                                                                         }}};
  for (const auto& [what, show] : others) {
    scrolled();
    show();
    Frames(2);
    EXPECT_EQ(cards.Position().y, 1) << what;
  }
}

}  // namespace
