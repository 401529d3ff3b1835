// A double click on what costs something, on a line where the answer takes longer than the second click.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "engine/Input.h"
#include "game/accounts/view/SpyPanelUI.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/economy/view/ShipPanelUI.h"
#include "game/islands/IslandManager.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/islands/view/CastlePanelUI.h"
#include "game/islands/view/GuildTowerManagePanelUI.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/InviteCodes.h"
#include "game/social/view/GuildPanelUI.h"
#include "game/social/view/InvitePanelUI.h"
#include "game/store/view/RedeemPanelUI.h"
#include "support/CaptainWorld.h"
#include "support/OnScreen.h"
#include "ui/UiControl.h"
#include "ui/UiTextField.h"

namespace {

class DoubleClick : public testing::Test {
 protected:
  static constexpr int32_t kAli = 7;

  DoubleClick() {
    In(world.server(), [this] {
      Wallet().ServerAddPearl(10'000'000);
      Wallet().ServerAddGold(10'000);
    });
  }
  PlayerWalletOnline& Wallet() { return *world.ShipOf(kAli)->object().Get<PlayerWalletOnline>(); }
  template <class Window>
  void Open() {
    In(ali, [] { Scene::Current().First<Window>()->Open(); });
    world.Run(1s);
  }
  UiButton& Button(std::string_view name) { return OnScreen<UiButton>(name); }
  bool IsAwake(std::string_view name) {
    return In(ali, [&] { return Button(name).AcceptsInput(); });
  }
  void Click(std::string_view name, int button = 0) {
    In(ali, [&] {
      Input::Current().mouse = Button(name).rect().ScreenArea().Center();
      Input::Current().PressButton(button);
    });
    world.Run(50ms);
    In(ali, [&] { Input::Current().ReleaseButton(button); });
    world.Run(100ms);
  }

  CaptainWorld world;
  Program& ali = world.Arrive(kAli);
};

}  // namespace

TEST_F(DoubleClick, BuysOneLevelOfACastle) {
  Open<CastlePanelUI>();
  Click("Slot0");
  const auto level = [this] {
    return world.ShipOf(kAli)->object().Get<PlayerCastleOnline>()->GetSlotLevel(0);
  };
  int32_t bought = 0;
  for (const double delay : {0.3, 0.0}) {
    world.network.line.delay = delay;
    for (int i = 0; i < 2; ++i) Click("BuySlot");
    EXPECT_FALSE(IsAwake("BuySlot"));
    world.Run(1s);
    EXPECT_EQ(level(), ++bought) << "with " << delay << " s each way";
    EXPECT_TRUE(IsAwake("BuySlot"));
  }
}

TEST_F(DoubleClick, BuysOnceInTheMarketAlsoWhenOneSaysYesAgain) {
  world.Run(5s);  // the gift for signing in comes first
  Open<MarketWindowV2>();
  const int64_t before = Wallet().gold;
  world.network.line.delay = 2;
  Click("Buy");
  Click("Yes");
  world.Run(1s);
  EXPECT_FALSE(IsAwake("Buy"));
  world.Run(4s);
  EXPECT_LT(Wallet().gold, before);
  EXPECT_TRUE(IsAwake("Buy"));
}

TEST_F(DoubleClick, SellsAShipSeenIn3DOnceTheLastPurchaseIsThrough) {
  In(world.server(), [this] { Wallet().ServerAddCoin(10'000); });
  world.Run(5s);  // the gift for signing in comes first
  Open<MarketWindowV2>();
  In(ali, [] {
    Scene::Current().First<MarketWindowV2>()->SetSource(MarketWindowV2::Source::Vip,
                                                        MarketWindowV2::Cat::Skin);
  });
  world.Run(1s);
  world.network.line.delay = 2;
  for (const char* button : {"Buy", "Yes", "Card_ship_skin_102", "Inspect"}) Click(button);
  EXPECT_FALSE(IsAwake("InspectBuy"));
  world.Run(5s);
  Click("InspectBuy");
  EXPECT_TRUE(In(ali, [] { return Scene::Current().FindByName("Yes"); })) << "he is asked";
}

TEST_F(DoubleClick, GivesAGuildOnceAlsoWithTheEnterKey) {
  In(world.server(), [this] {
    world.ShipOf(kAli)->object().Get<PlayerLevelOnline>()->currentLevel = 8;
    std::ignore = GuildManagerOnline::Instance()->ServerCreateGuild({kAli, "Ali"}, "Kara Bayrak", "kb");
  });
  Open<GuildPanelUI>();
  Click("Tab_Taxes");
  In(ali, [this] { OnScreen<UiTextField>("DonateGoldInput").Set("1000"); });
  world.Run(5s);  // the gift for signing in comes first
  const int64_t before = Wallet().gold;
  world.network.line.delay = 0.3;
  Click("DonateButton");
  In(ali, [this] { OnScreen<UiTextField>("DonateGoldInput").onSubmit.Raise("1000"); });
  Click("DonateButton");
  world.Run(1s);
  EXPECT_EQ(Wallet().gold, before - 1000);
}

// The next one has moved below the hand by then, and whoever is sent away again can join no guild for a day.
TEST_F(DoubleClick, TakesOneApplicantIntoAGuildAlsoWhenItIsSlow) {
  auto& guilds = In(world.server(), [this]() -> GuildManagerOnline& {
    auto& all = *GuildManagerOnline::Instance();
    std::ignore = all.ServerCreateGuild({kAli, "Ali"}, "Kara Bayrak", "kb");
    for (const int32_t applicant : {8, 9, 10})
      std::ignore = all.ServerApplyToGuild({applicant, "Can"}, all.ServerGetPlayerGuild(kAli)->guildId);
    return all;
  });
  Open<GuildPanelUI>();
  Click("Tab_Members");
  world.Run(2s);
  for (int i = 0; i < 2; ++i) {
    Click("Accept");
    world.Run(200ms);
  }
  world.Run(1s);
  EXPECT_EQ(guilds.ServerGetPlayerGuild(kAli)->members.size(), 2U);
}

TEST_F(DoubleClick, FoundsAGuildAndIsNotToldThatItComesTooSoon) {
  Open<GuildPanelUI>();
  In(ali, [] {
    OnScreen<UiTextField>("CreateNameInput").Set("Kara Bayrak");
    OnScreen<UiTextField>("CreateTagInput").Set("kb");
  });
  world.network.line.delay = 0.3;
  for (int i = 0; i < 2; ++i) Click("CreateButton");
  world.Run(1s);
  EXPECT_THAT(CaptainWorld::ScreenOf(ali), testing::AllOf(testing::HasSubstr("Filo oluşturuldu!"),
                                                          testing::Not(testing::HasSubstr("Çok sık"))));
}

TEST_F(DoubleClick, BuildsAndRepairsTowersAndIsNotRefused) {
  In(world.server(), [this] {
    Wallet().ServerAddGold(5'000'000);
    world.ShipOf(kAli)->object().Get<PlayerLevelOnline>()->currentLevel = 8;
    auto& guilds = *GuildManagerOnline::Instance();
    std::ignore = guilds.ServerCreateGuild({kAli, "Ali"}, "Kara Bayrak", "kb");
    std::ignore = guilds.ServerDonate(kAli, 2'000'000, 0);
    IslandManager::Instance()->ServerGiveIsland(3, guilds.ServerGetPlayerGuild(kAli)->guildId);
  });
  const auto isBuilding = [this] {
    return In(world.server(),
              [] { return IslandManager::Instance()->GetTowerSlotSnapshot(3, 12).isBuilding; });
  };
  Open<GuildPanelUI>();
  for (const char* button : {"Tab_Islands", "Slot_3_12"}) {
    Click(button);
    world.Run(1s);
  }
  ASSERT_FALSE(isBuilding());
  world.network.line.delay = 0.3;
  for (int i = 0; i < 2; ++i) Click("BuildButton");
  world.Run(1s);
  EXPECT_TRUE(isBuilding());
  const auto answer = [this] {
    return In(ali, [] {
      const Object& panel = Scene::Current().First<GuildTowerManagePanelUI>()->object();
      return panel.FindBelow("Message")->Get<UiLabel>()->text;
    });
  };
  EXPECT_EQ(answer(), "Kule işlemi tamamlandı.");

  In(world.server(), [] { IslandManager::Instance()->ServerUpdateSlotHp(3, 1, 100); });
  for (const char* button : {"BackButton", "Slot_3_1"}) {
    Click(button);
    world.Run(1s);
  }
  In(ali, [this] { Button("RepairButton").object().SetActive(false); });  // that of the own ship
  for (int i = 0; i < 2; ++i) Click("RepairButton");
  world.Run(1s);
  EXPECT_THAT(answer(), testing::HasSubstr("Kule tamiri başladı"));
}

TEST_F(DoubleClick, PaysOnceWhileTheLineStandsStill) {
  Open<CastlePanelUI>();
  Click("Slot0");
  world.network.line.delay = 9;
  for (int i = 0; i < 8; ++i) {
    Click("BuySlot");
    world.Run(2s);
  }
  world.Run(4s);
  EXPECT_EQ(world.ShipOf(kAli)->object().Get<PlayerCastleOnline>()->GetSlotLevel(0), 1);
  EXPECT_TRUE(IsAwake("BuySlot"));
}

TEST_F(DoubleClick, PaysOneSpyHoweverLongHeIsAway) {
  world.Arrive(8, "Veli");
  Open<SpyPanelUI>();
  In(ali, [] { OnScreen<UiTextField>("Search").Set("Veli"); });
  const int64_t before = Wallet().pearl;
  world.network.line.delay = 2;
  for (int i = 0; i < 3; ++i) {
    Click("SendSpy");
    world.Run(1s);
  }
  world.Run(4s);
  EXPECT_EQ(Wallet().pearl, before - 500);
}

// A second order would only be told that the code is used, and he would never read what it gave.
TEST_F(DoubleClick, ReadsWhatACodeHasGiven) {
  In(world.server(), [] { Content().redeemCodes.Add({.code = "ANCHOR", .goldReward = 500}); });
  world.Arrive(8, "Veli");
  const auto sendTwice = [this](const char* field, const char* button, const std::string& code,
                                const char* answer) {
    In(ali, [&] { OnScreen<UiTextField>(field).Set(code); });
    world.network.line.delay = 2;
    Click(button);
    world.Run(3s);
    Click(button);
    In(ali, [&] { OnScreen<UiTextField>(field).onSubmit.Raise(code); });
    world.Run(5s);
    world.network.line.delay = 0;
    return In(ali, [&] { return OnScreen<UiLabel>(answer).text; });
  };
  In(ali, [] { RedeemPanelUI::OpenIn(Scene::Current()); });
  world.Run(1s);
  EXPECT_THAT(sendTwice("Code", "Redeem", "anchor", "Result"), testing::HasSubstr("+500"));
  Click("Redeem");
  world.Run(1s);
  EXPECT_FALSE(IsAwake("Redeem")) << "the server is silent to who tries too often";
  world.Run(1s);
  EXPECT_TRUE(IsAwake("Redeem"));
  In(ali, [] { Scene::Current().First<RedeemPanelUI>()->Close(); });
  Open<InvitePanelUI>();
  EXPECT_THAT(sendTwice("FriendsCode", "Confirm", InviteCodes::Encode(8), "Status"),
              testing::HasSubstr("Davet kodu kabul edildi"));
}

TEST_F(DoubleClick, ThrowsAwayWhatWasAskedForOnce) {
  auto& cannons = *world.ShipOf(kAli)->object().Get<PlayerCannonInventoryOnline>();
  In(world.server(), [&] { cannons.ServerAddCannonToDepot("cannon_36", 500); });  // more than the ship takes
  world.Run(5s);  // the gift for signing in comes first
  Open<ShipPanelUI>();
  Click("Tab_Depot");
  world.Run(1s);
  const auto throwsAwayFive = [&] {
    Click("Slot_cannon_36", 1);
    if (!In(ali, [] { return Scene::Current().FindByName("Discard"); })) return false;
    In(ali, [] { OnScreen<UiTextField>("AmountField").Set("5"); });
    for (const char* button : {"Discard", "Yes"}) Click(button);
    return true;
  };
  world.network.line.delay = 2;
  EXPECT_TRUE(throwsAwayFive());
  EXPECT_FALSE(throwsAwayFive());
  world.Run(5s);
  EXPECT_EQ(cannons.OwnedOf("cannon_36"), 495);
  EXPECT_TRUE(throwsAwayFive());
}
