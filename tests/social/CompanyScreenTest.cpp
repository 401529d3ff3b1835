// What a captain sees of his company, and what his buttons do.
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/WindowDrag.h"
#include "game/hud/ItemPanelUI.h"
#include "game/hud/TopPanelUI.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/NpcSpawner.h"
#include "game/social/PlayerInviteOnline.h"
#include "game/social/SocialNet.h"
#include "game/social/view/DuelPanelUI.h"
#include "game/social/view/FriendPanelUI.h"
#include "game/social/view/InvitePanelUI.h"
#include "game/social/view/WarBoardPanelUI.h"
#include "support/AtSea.h"
#include "ui/Interface.h"
#include "ui/TestScreen.h"
#include "ui/UiControl.h"
#include "ui/UiLabel.h"

namespace {

using testing::HasSubstr;
using testing::Not;

class CompanyScreen : public Screen {
 protected:
  CompanyScreen() { ComeToSea("Ali"); }

  static SocialNet::State& known() { return SocialNet::Now(); }
  static double now() { return Clock::Current().UnscaledTime(); }
  static constexpr double kWakes = 0.9;  // until a question that has appeared takes an answer
  bool IsSeen(std::string_view name) const {
    const Object* object = scene.FindByName(name);
    return object && object->IsActive();
  }
  // All that can be read in there.
  std::string Read(std::string_view name) const {
    std::string text;
    for (const UiLabel* label : scene.FindByName(name)->GetAllBelow<UiLabel>()) text += label->text + "\n";
    return text;
  }
  void PressIn(std::string_view box, std::string_view name) {
    const Object* found = scene.FindByName(box);
    ASSERT_TRUE(found) << box;
    for (const UiButton* button : found->GetAllBelow<UiButton>()) {
      if (button->object().name() != name) continue;
      Click(button->rect());
      return Sail(0.6);
    }
    FAIL() << box << " has no " << name;
  }
};

TEST_F(CompanyScreen, AsksUntilTimeIsUp) {
  known().DuelInvite = {.fromId = 7, .fromName = "<b>Veli", .lossy = true, .stake = 25000};
  known().DuelInviteUntil = now() + 30;
  known().PendingInviteName = "Can";
  known().PendingInviteUntil = now() + 60;
  Sail(kWakes);
  EXPECT_THAT(Read("DuelInvite"), HasSubstr(WithoutTags("<b>Veli")));
  EXPECT_THAT(Read("DuelInvite"), HasSubstr("25.000"));
  EXPECT_THAT(Read("GroupInvite"), HasSubstr("Can"));
  PressIn("GroupInvite", "Decline");
  EXPECT_FALSE(IsSeen("GroupInvite"));
  auto& challenge = *scene.First<DuelPanelUI>();
  challenge.Open();
  Sail(0.2);
  known().Duel.active = known().Duel.lossy = true;
  Sail(0.6);
  EXPECT_FALSE(challenge.IsOpen()) << "it would lie over the fight";
  EXPECT_FALSE(IsSeen("DuelInvite")) << "he has another duel to think of";
  EXPECT_TRUE(IsSeen("DuelBar"));
  Sail(kWakes);
  PressIn("DuelBar", "Surrender");
  PressIn("DuelBar", "Surrender");
  EXPECT_TRUE(IsSeen("SurrenderQuestion")) << "it would end the duel";
  PressIn("SurrenderQuestion", "Cancel");
  EXPECT_FALSE(IsSeen("SurrenderQuestion"));
  known().Duel.lossy = false;
  PressIn("DuelBar", "Surrender");
  EXPECT_FALSE(IsSeen("SurrenderQuestion")) << "there is nothing to lose";
  known().Duel.active = false;
  Sail(0.2);
  EXPECT_TRUE(IsSeen("DuelInvite"));
  Sail(30);
  EXPECT_FALSE(IsSeen("DuelInvite"));
}

TEST_F(CompanyScreen, TapsThatSteerRiskNoShip) {
  known().DuelInvite = {.fromId = 7, .fromName = "Veli", .lossy = true};
  known().DuelInviteUntil = now() + 30;
  Sail(0.2);
  const double before = known().DuelInviteUntil;
  const auto place = OfOwnShip<ShipMovement>()->object().position();
  PressIn("DuelInvite", "Accept");
  EXPECT_FALSE(IsSeen("StakeQuestion")) << "nobody has read it yet";
  for (int i = 0; i < 4; ++i) {
    Sail(0.8);
    PressIn("DuelInvite", "Accept");
  }
  EXPECT_TRUE(IsSeen("StakeQuestion"));
  EXPECT_EQ(known().DuelInviteUntil, before) << "losses need a second word, elsewhere";
  EXPECT_EQ(OfOwnShip<ShipMovement>()->object().position(), place) << "no button lets a tap through";
  PressIn("StakeQuestion", "Cancel");
  EXPECT_FALSE(IsSeen("StakeQuestion"));
  Sail(kWakes);
  PressIn("DuelInvite", "Accept");
  PressIn("StakeQuestion", "Accept");
  EXPECT_EQ(known().DuelInviteUntil, 0) << "he has accepted";
}

TEST_F(CompanyScreen, ADoublePressAnswersOneInvitation) {
  known().DuelInvite = {.fromId = 7, .fromName = "Veli", .lossy = true};
  known().DuelInviteUntil = now() + 30;
  known().PendingInviteName = "Can";
  known().PendingInviteUntil = now() + 60;
  Sail(kWakes);
  const Vec2 decline =
      scene.FindByName("DuelInvite")->FindBelow("Decline")->Get<UiRect>()->ScreenArea().Center();
  for (int i = 0; i < 3; ++i) Click(decline), Sail(0.2);
  EXPECT_FALSE(IsSeen("DuelInvite"));
  EXPECT_TRUE(IsSeen("GroupInvite"));
  Sail(kWakes);
  Click(decline);
  Sail(0.2);
  EXPECT_FALSE(Interface::Current().HitsAt(decline).empty()) << "a window behind it would be pressed";
  Click(decline);
  Sail(0.4);
  EXPECT_FALSE(IsSeen("GroupInvite"));
  EXPECT_FALSE(OfOwnShip<ShipMovement>()->IsMoving()) << "the water behind it was not meant";
}

TEST_F(CompanyScreen, APressThatCameTooEarlyAnswersNothing) {
  known().PendingInviteName = "Can";
  known().PendingInviteUntil = now() + 60;
  Sail(0.2);
  const Object& invitation = *scene.FindByName("GroupInvite");
  const auto placeOf = [&](const char* name) {
    return invitation.FindBelow(name)->Get<UiRect>()->ScreenArea().Center();
  };
  input.fingers = {{.id = 1, .at = placeOf("Accept"), .wentDown = true},
                   {.id = 2, .at = placeOf("Text"), .wentDown = true}};
  Sail(kWakes);
  input.fingers.front().wentUp = true;
  Sail(0.1);
  EXPECT_TRUE(IsSeen("GroupInvite"));
  input.fingers.push_back({.id = 3, .at = placeOf("Accept"), .wentDown = true});
  Sail(0.1);
  input.fingers.back().wentUp = true;
  Sail(0.6);
  EXPECT_FALSE(IsSeen("GroupInvite")) << "the first press from then on, whatever another finger does";
}

TEST_F(CompanyScreen, APressMeansWhoseNameWasThereBefore) {
  const auto invite = [this](const char* name) {
    known().PendingInviteName = name;
    known().PendingInviteUntil = now() + 60;
  };
  invite("Veli");
  Sail(kWakes);
  invite("Can");
  Sail(0.1);
  PressIn("GroupInvite", "Accept");
  EXPECT_TRUE(IsSeen("GroupInvite")) << "he has not answered Can";
}

TEST_F(CompanyScreen, ListsFriendsAsTheyAre) {
  scene.First<FriendPanelUI>()->Open();
  Sail(0.5);
  EXPECT_TRUE(IsSeen("Nobody"));
  const auto show = [&](FriendStateMsg friends) {
    known().Friends = std::move(friends);
    Sail(0.4);
  };
  show({{6, 7}, {"<i>Veli", "Can"}, {true, false}, {"3/1", ""}});
  EXPECT_FALSE(IsSeen("Nobody"));
  EXPECT_THAT(Read("List"), HasSubstr("Harita 3/1"));
  EXPECT_THAT(Read("List"), HasSubstr("Çevrimdışı"));
  known().Friends.maps[0] = "21/3";
  Sail(0.4);
  EXPECT_THAT(Read("List"), HasSubstr("Yeşil Harita"));
  std::string whispered;
  known().WhisperWanted.SubscribeForever([&](const std::string& name) { whispered = name; });
  PressIn("List", "Whisper");
  EXPECT_EQ(whispered, "<i>Veli");
  show({{7}, {"Can"}, {false}, {""}});
  EXPECT_THAT(Read("List"), Not(HasSubstr("Veli")));
  whispered.clear();
  PressIn("List", "Whisper");
  EXPECT_EQ(whispered, "") << "nobody is there to hear it";
}

TEST_F(CompanyScreen, TellsOfTheLastFightsOnly) {
  auto& board = *scene.First<WarBoardPanelUI>();
  scene.First<DuelPanelUI>()->Open();
  Sail(0.2);
  board.Toggle();
  EXPECT_FALSE(scene.First<DuelPanelUI>()->IsOpen()) << "it would hide the board";
  for (int i = 0; i < 10; ++i) known().Kills.push_back({"Ali", "Veli" + std::to_string(i), now()});
  Sail(0.2);
  EXPECT_THAT(Read("WarBoard"), HasSubstr("Veli9"));
  EXPECT_THAT(Read("WarBoard"), HasSubstr("Veli2"));
  EXPECT_THAT(Read("WarBoard"), Not(HasSubstr("Veli1")));

  const Object& box = *board.object().Find("Box");
  const Vec2 line = box.Find("Line")->Get<UiRect>()->ScreenArea().Center();
  EXPECT_FALSE(Interface::Current().HitsAt(line).empty());
  box.GetBelow<ScreenPin>()->ToggleLock();
  Sail(5.2);
  EXPECT_TRUE(Interface::Current().HitsAt(line).empty()) << "pinned, one sails right through it";
  EXPECT_THAT(Read("WarBoard"), HasSubstr("Şu an savaş yok."));
}

TEST_F(CompanyScreen, AsksANewcomerOnceForHisFriendsCode) {
  auto& window = *scene.First<InvitePanelUI>();
  scene.First<NpcSpawner>()->object().Destroy();
  for (NpcIdentityOnline* pirate : scene.All<NpcIdentityOnline>()) pirate->object().Destroy();
  for (KitWindow* other : scene.All<KitWindow>()) other->Close();
  auto& ship = *OfOwnShip<ShipMovement>();
  ship.MoveToWorldServer(ship.object().position().Flat() + Vec2(0, -4));
  do {
    Sail(1);
    EXPECT_FALSE(window.IsOpen()) << "he is on his way";
  } while (ship.IsMoving());
  Sail(15);
  auto& items = *scene.First<ItemPanelUI>(Object::Which::All);
  items.Toggle();
  Sail(10);
  EXPECT_FALSE(window.IsOpen()) << "he looks at what he has";
  items.Hide();
  scene.First<TopPanelUI>()->StartLogoutCountdown();
  Sail(21);
  EXPECT_FALSE(window.IsOpen()) << "he wants to leave";
  PressIn("LogoutCountdownPanel", "CancelLogoutButton");
  known().Duel.active = true;
  Sail(21);
  EXPECT_FALSE(window.IsOpen()) << "he fights a duel";
  known().Duel.active = false;
  Sail(15);
  EXPECT_FALSE(window.IsOpen());
  input.mouse.x += 10;  // whoever plays moves his hand
  Sail(6);
  EXPECT_TRUE(window.IsOpen());
  window.Close();
  Sail(25);
  EXPECT_FALSE(window.IsOpen());
}

}  // namespace
