// The guild's window, from the press to what the guild is then.
#include "base/Format.h"
#include "common/Captain.h"
#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/islands/IslandManager.h"
#include "game/islands/view/GuildTowerManagePanelUI.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/view/GuildPanelUI.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"
#include "ui/UiTextField.h"

using testing::HasSubstr;

namespace {

class GuildWindow : public Screen {
 protected:
  GuildWindow() {
    ComeToSea("Ali");
    OfOwnShip<PlayerWalletOnline>()->ServerAddGold(5'000'000);
    OfOwnShip<PlayerLevelOnline>()->currentLevel = 8;
    scene.First<GuildPanelUI>()->Open();
    Sail(0.3);
  }
  static GuildManagerOnline& Guilds() { return *GuildManagerOnline::Instance(); }
  const GuildData* Guild() { return Guilds().ServerGetPlayerGuild(Captain::Own().account); }
  int64_t Gold() { return OfOwnShip<PlayerWalletOnline>()->gold; }
  void Write(std::string_view field, std::string_view text) { OnScreen<UiTextField>(field).Set(text); }
  void Found() {
    Write("CreateNameInput", "Kara Bayrak");
    Write("CreateTagInput", "kb");
    PressButton("CreateButton");
  }
};

}  // namespace

TEST_F(GuildWindow, LeadsFromTheFoundingToATower) {
  PressButton("CreateButton");
  EXPECT_THAT(scene.Describe(), HasSubstr("Filo adı boş olamaz."));
  Found();
  ASSERT_TRUE(Guild());
  EXPECT_THAT(scene.Describe(), HasSubstr("Kara Bayrak [KB]"));

  PressButton("Tab_Taxes");
  PressButton("TaxSetButton");
  EXPECT_EQ(Guild()->taxPercent, 5) << "nothing typed is no new rate";
  Write("DonateGoldInput", "600000");
  PressButton("DonateButton");
  EXPECT_EQ(Guild()->bankGold, 600'000);
  EXPECT_EQ(OnScreen<UiLabel>("BankGoldText").text, "600.000");

  auto& islands = *IslandManager::Instance();
  islands.ServerGiveIsland(3, Guild()->guildId);
  Sail(1);
  PressButton("Tab_Islands");
  int32_t empty = 1;
  while (islands.GetTowerSlotSnapshot(3, empty).hasTower) ++empty;
  PressButton("Slot_3_" + std::to_string(empty));
  PressButton("BuildButton");
  EXPECT_TRUE(islands.GetTowerSlotSnapshot(3, empty).isBuilding);
  EXPECT_EQ(Guild()->bankGold, 100'000);

  PressButton("BackButton");
  islands.ServerUpdateSlotHp(3, 1, 0);
  PressButton("Slot_3_1");
  EXPECT_THAT(scene.Describe(), HasSubstr("YIKILDI"));
  const auto* place = scene.First<GuildTowerManagePanelUI>();
  EXPECT_FALSE(place->object().FindBelow("RepairButton")->IsActiveSelf())
      << "what has fallen is not repaired";
  islands.ServerGiveIsland(3, 0);
  Sail(1);
  EXPECT_FALSE(place->IsOpen()) << "the island is lost";
  islands.ServerGiveIsland(3, Guild()->guildId);
  PressButton("Tab_General");
  PressButton("LeaveButton");
  ASSERT_TRUE(Guild()) << "an island is lost with it, so he is asked first";
  EXPECT_THAT(scene.Describe(), HasSubstr("Son üye sensin"));
  PressButton("Yes");
  EXPECT_FALSE(Guild());
  EXPECT_TRUE(scene.FindByName("SearchButton")) << "he can look for another";
}

// What is pressed may have gone when the button is let go.
TEST_F(GuildWindow, SendsNobodyAwayWhoHasJustTakenAnothersPlace) {
  Found();
  for (const int32_t account : {100, 101}) {
    std::ignore = Guilds().ServerApplyToGuild({account, "Can"}, 1);
    std::ignore = Guilds().ServerAcceptApplication(Captain::Own().account, account);
  }
  PressButton("Tab_Members");
  Screen::Press(OnScreen<UiRect>("KickButton").ScreenArea().Center());
  std::ignore = Guilds().ServerLeaveGuild(100);
  Sail(2);
  Release();
  Sail(1);
  PressButton("Yes");  // he was asked about the one who has left
  EXPECT_TRUE(Guild()->HasMember(101));
  PressButton("KickButton");
  EXPECT_TRUE(Guild()->HasMember(101)) << "he is asked first";
  PressButton("Yes");
  EXPECT_FALSE(Guild()->HasMember(101));
}

TEST_F(GuildWindow, AGuildsIslandsMakeTheMarketCheaper) {
  Found();
  const int64_t price = Content().market.Find("iron_shot")->price;
  auto& market = *scene.First<MarketWindowV2>();
  for (const auto& [islands, percent] : {std::pair(0, 100), {1, 95}, {4, 85}}) {
    for (int32_t island = 1; island <= islands; ++island)
      IslandManager::Instance()->ServerGiveIsland(island, Guild()->guildId);
    market.Open();
    Sail(0.3);
    PressButton("Card_iron_shot");
    EXPECT_THAT(scene.FindByName("Detail")->FindBelow("Price")->Get<UiLabel>()->text,
                HasSubstr(Grouped(price * percent / 100)));
    const int64_t before = Gold();
    PressButton("Buy");
    PressButton("Yes");
    EXPECT_EQ(before - Gold(), price * percent / 100);
    market.Close();
  }
}
