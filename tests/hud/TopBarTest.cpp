#include "common/windows/KitWindow.h"
#include "common/windows/TooltipUI.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/hud/TopCurrencyUI.h"
#include "game/hud/TopPanelUI.h"
#include "net/Network.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"

namespace {

class TopBar : public Screen {
 protected:
  TopBar() { TopPanelUI::AddTo(canvas.rect()); }
  UiRect& Find(std::string_view name) { return OnScreen<UiRect>(name, Object::Which::All); }
  bool IsSeen(std::string_view name) { return Find(name).object().IsActive(); }
  void Offer(const std::string& entry) {
    TopBarDrawers::Offer(entry, {canvas, [this, entry] { told += entry + ' '; }});
  }
  std::string told;
};

class Atlas : public KitWindow {
  TitlePair Title() const override { return {"Harita", "Chart"}; }
  Vec2 Size() const override { return {300, 300}; }
  void BuildContent(UiRect&) override {}
};

}  // namespace

TEST_F(TopBar, ShowsWhatIsInTheWallet) {
  Network::Current().StartHost();
  scene.RegisterTemplate("Ship", [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<PlayerWalletOnline>();
  });
  Object& ship = scene.Instantiate("Ship");
  Network::Current().SpawnPlayer(*Network::Current().hostConnection(), ship);
  auto& wallet = *ship.Get<PlayerWalletOnline>();
  wallet.gold = 1'234'567;
  wallet.pearl = 36'420;
  Frame();
  EXPECT_THAT(scene.Describe(), testing::HasSubstr("{\"1.23 M\"}"));
  EXPECT_THAT(scene.Describe(), testing::HasSubstr("{\"36.420\"}"));
  MoveTo(Find("CurrencyChip0").ScreenArea().Center());
  EXPECT_EQ(Find("CurrencyChip0").object().Get<ItemTooltipTrigger>()->body, "1.234.567");

  for (const auto& [value, text] : std::vector<std::pair<int64_t, std::string>>{{0, "0"},
                                                                                {999'999, "999.999"},
                                                                                {1'000'000, "1 M"},
                                                                                {1'500'000'000, "1.5 B"},
                                                                                {4'000'000'000'000, "4 T"}}) {
    EXPECT_EQ(TopCurrencyUI::FormatNumber(value), text);
  }
}

TEST_F(TopBar, MenusListWhatThereIs) {
  Offer("GuildButton");
  Offer("InviteButton");
  Offer("MarketButton");
  Frame();
  EXPECT_FALSE(IsSeen("Group_Ship")) << "nobody has taken an entry of it";

  Click(Find("Group_Social"));
  Frames(20);
  EXPECT_FALSE(IsSeen("FriendsButton"));
  const float pitch = Find("GuildButton").ScreenArea().min.y - Find("InviteButton").ScreenArea().min.y;
  EXPECT_FLOAT_EQ(pitch, 34) << "what is missing leaves no gap";
  Click(Find("InviteButton"));
  EXPECT_EQ(told, "InviteButton ");
  Frames(20);
  EXPECT_FALSE(IsSeen("InviteButton"));

  Click(Find("Group_Social"));
  Click(Find("Group_Market"));
  Frames(20);
  EXPECT_EQ(told, "InviteButton MarketButton ") << "a menu of one entry opens it";
  EXPECT_FALSE(IsSeen("GuildButton"));
}

TEST_F(TopBar, DotsLeadToWhatIsNew) {
  bool hasReward = false;
  TopBarDrawers::Offer("TrophyButton", {canvas, [] {}}, [&] { return hasReward; });
  Offer("QuestButton");
  const auto isMarked = [&](std::string_view button) {
    const Object* dot = Find(button).object().FindBelow("News");
    return dot && dot->Get<UiImage>()->IsEnabled();
  };
  Frame();
  Click(Find("Group_Quests"));
  for (const bool now : {false, true, false}) {
    hasReward = now;
    Frames(60);
    EXPECT_EQ(isMarked("TrophyButton"), now);
    EXPECT_EQ(isMarked("Group_Quests"), now) << "it is seen while the menu is closed as well";
    EXPECT_FALSE(isMarked("QuestButton"));
  }
}

TEST_F(TopBar, MenusStandInTheMiddleOrBesideTheMoney) {
  const auto space = [this] {
    Frames(2);
    return Find("DrawerButtons").ScreenArea().min.x - Find("CurrencyChip2").ScreenArea().max.x;
  };
  EXPECT_GT(space(), 0);
  EXPECT_FLOAT_EQ(Find("DrawerButtons").ScreenArea().Center().x, 960);
  input.screenSize = {1024, 768};
  EXPECT_GT(space(), 0);
  EXPECT_LT(Find("DrawerButtons").ScreenArea().max.x, 1024);
}

TEST_F(TopBar, EscapeClosesTheDrawerAndThenTheWindow) {
  auto& chart = scene.Add("Chart").Add<Atlas>();
  chart.Open();
  Frame();
  Click(Find("Group_Menu"));
  Frames(20);
  ASSERT_TRUE(IsSeen("LogoutButton"));
  Key("Escape");
  Frames(20);
  EXPECT_FALSE(IsSeen("LogoutButton"));
  EXPECT_TRUE(chart.IsOpen());
  Key("Escape");
  EXPECT_FALSE(chart.IsOpen());

  Click(Find("Group_Menu"));
  Frames(20);
  chart.Open();
  Frames(20);
  EXPECT_FALSE(IsSeen("LogoutButton")) << "a sign beside the menus has opened it";
}
