// What the player types next belongs to the window before him. The keys of his ship would use up what lies on
// the hotbar, or begin a fight.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/Input.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/economy/view/ShipPanelUI.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/view/ChatPanelUI.h"
#include "game/social/view/FriendPanelUI.h"
#include "game/social/view/GuildPanelUI.h"
#include "game/social/view/InvitePanelUI.h"
#include "game/store/view/RedeemPanelUI.h"
#include "support/CaptainWorld.h"
#include "support/OnScreen.h"
#include "ui/UiControl.h"
#include "ui/UiTextField.h"

namespace {

class Typing : public testing::Test {
 protected:
  void SendByEnter(const char* field, const char* text) {
    In(ali, [&] {
      OnScreen<UiTextField>(field).Activate();
      OnScreen<UiTextField>(field).Set(text);
    });
    world.Run(100ms);
    In(ali, [] { Input::Current().PressKey("Enter"); });
    world.Run(1s);
    In(ali, [] { Input::Current().ReleaseKey("Enter"); });
  }
  void Click(const char* element, int button = 0) {
    In(ali, [&] {
      Input::Current().mouse = OnScreen<UiRect>(element).ScreenArea().Center();
      Input::Current().PressButton(button);
    });
    world.Run(100ms);
    In(ali, [&] { Input::Current().ReleaseButton(button); });
    world.Run(100ms);
  }
  bool GoesInto(const char* field) {
    return In(ali, [&] { return OnScreen<UiTextField>(field).HasKeyboard(); });
  }

  CaptainWorld world;
  Program& ali = world.Arrive(7);
};

}  // namespace

TEST_F(Typing, CorrectsACodeThatWasRefused) {
  In(ali, [] { RedeemPanelUI::OpenIn(Scene::Current()); });
  SendByEnter("Code", "NOTHING");
  SendByEnter("Code", "NOBODY");
  EXPECT_TRUE(GoesInto("Code")) << "he was too quick: the button still rests";
  Click("Redeem");
  EXPECT_TRUE(GoesInto("Code"));
  In(ali, [] {
    Scene::Current().First<RedeemPanelUI>()->Close();
    Scene::Current().First<InvitePanelUI>()->Open();
  });
  SendByEnter("FriendsCode", "NOTHING");
  EXPECT_TRUE(GoesInto("FriendsCode"));
}

TEST_F(Typing, GoesOnInTheChatWhenARefusalComesLate) {
  In(ali, [] {
    RedeemPanelUI::OpenIn(Scene::Current());
    Scene::Current().First<ChatPanelUI>()->Show();
  });
  world.network.line.delay = 1;
  SendByEnter("Code", "NOTHING");
  In(ali, [] { OnScreen<UiTextField>("Input").Activate(); });
  world.Run(3s);
  EXPECT_TRUE(GoesInto("Input"));
}

TEST_F(Typing, NamesOneFriendAfterTheOther) {
  In(ali, [] { Scene::Current().First<FriendPanelUI>()->Open(); });
  SendByEnter("Name", "Veli");
  EXPECT_TRUE(GoesInto("Name"));
  for (int click = 0; click < 2; ++click) Click("Add");
  EXPECT_TRUE(GoesInto("Name"));
  SendByEnter("Name", "");
  EXPECT_FALSE(GoesInto("Name")) << "as in the chat";
}

TEST_F(Typing, SaysHowManyCannonsToMove) {
  In(ali, [] {
    Scene::Current().First<ShipPanelUI>()->Open();
    OnScreen<UiButton>("Tab_Depot").Press();
  });
  world.Run(1s);
  Click("Slot_cannon_30", 1);
  EXPECT_TRUE(GoesInto("AmountField"));
  Click("AmountLess");
  EXPECT_TRUE(GoesInto("AmountField"));
}

TEST_F(Typing, BidsMoreWhenThatWasTooLittle) {
  In(world.server(),
     [this] { world.ShipOf(7)->object().Get<PlayerWalletOnline>()->ServerAddGold(1'000'000); });
  In(ali, [] {
    Scene::Current().First<MarketWindowV2>()->Open();
    OnScreen<UiButton>("AuctionTab").Press();
  });
  world.Run(1s);
  SendByEnter("Bid", "5");
  EXPECT_TRUE(GoesInto("Bid"));
  SendByEnter("Bid", "900000");
  EXPECT_FALSE(GoesInto("Bid")) << "he leads";
  world.network.line.delay = 1;
  for (const auto& [bid, next] : {std::pair("910000", "92"), {"920000", ""}}) {
    SendByEnter("Bid", bid);
    In(ali, [next = next] { OnScreen<UiTextField>("Bid").Set(next); });
    world.Run(2s);
    EXPECT_TRUE(GoesInto("Bid")) << "he writes the next one";
  }
}

TEST_F(Typing, SearchesAgainAndNamesHisGuildAnew) {
  In(ali, [] { Scene::Current().First<MarketWindowV2>()->Open(); });
  SendByEnter("Search", "iron");
  EXPECT_TRUE(GoesInto("Search"));
  In(ali, [] {
    Scene::Current().First<MarketWindowV2>()->Close();
    Scene::Current().First<GuildPanelUI>()->Open();
  });
  SendByEnter("SearchInput", "Kara");
  EXPECT_TRUE(GoesInto("SearchInput"));
  world.network.line.delay = 1;
  SendByEnter("CreateNameInput", "Ka");
  EXPECT_TRUE(GoesInto("CreateTagInput")) << "it has no tag yet";
  SendByEnter("CreateTagInput", "k");
  EXPECT_THAT(CaptainWorld::ScreenOf(ali), testing::HasSubstr("İstek gönderildi"))
      << "however slow the line is";
  world.network.line.delay = 0;
  world.Run(2s);
  EXPECT_TRUE(GoesInto("CreateTagInput"));
  Click("CreateButton");
  EXPECT_TRUE(GoesInto("CreateNameInput")) << "it is too short";
  In(world.server(), [] {
    std::ignore = GuildManagerOnline::Instance()->ServerCreateGuild({7, "Ali"}, "Kara Bayrak", "kb");
  });
  world.Run(1s);
  SendByEnter("ChangeNameInput", "Ka");
  EXPECT_TRUE(GoesInto("ChangeNameInput"));
  In(ali, [] { OnScreen<UiButton>("Tab_Alliance").Press(); });
  SendByEnter("RelationTagInput", "XY");
  Click("FriendButton");
  EXPECT_TRUE(GoesInto("RelationTagInput"));
}

TEST_F(Typing, ToHisMatesIsForNobodyElseWhenTheGuildEnds) {
  In(ali, [] { Scene::Current().First<ChatPanelUI>()->Show(); });
  for (const std::string line : {"we attack at nine", ""}) {
    In(world.server(), [] {
      std::ignore = GuildManagerOnline::Instance()->ServerCreateGuild({7, "Ali"}, "Kara Bayrak", "kb");
    });
    world.Run(1s);
    Click("Tab2");
    In(ali, [&] {
      OnScreen<UiTextField>("Input").Set(line);
      if (line.empty()) OnScreen<UiTextField>("Input").Deactivate();
    });
    In(world.server(), [] { std::ignore = GuildManagerOnline::Instance()->ServerLeaveGuild(7); });
    world.Run(1s);
    EXPECT_EQ(GoesInto("Input"), !line.empty()) << "who only reads along steers his ship";
    if (!line.empty()) SendByEnter("Input", line.c_str());
    EXPECT_EQ(In(ali, [] { return OnScreen<UiTextField>("Input").text(); }), line)
        << "he may say it elsewhere";
  }
  EXPECT_THAT(CaptainWorld::ScreenOf(ali), testing::AllOf(testing::Not(testing::HasSubstr("we attack")),
                                                          testing::HasSubstr("Bir filoya üye değilsin.")));
}
