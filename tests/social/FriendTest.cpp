#include "Company.h"
#include "common/content/Catalogues.h"
#include "common/localization/ItemNameLocalizer.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/LogbookPanelUI.h"
#include "engine/Scene.h"
#include "game/social/ChatHistory.h"
#include "game/social/view/ChatLineText.h"
#include "game/social/view/FriendPanelUI.h"
#include "ui/UiControl.h"

namespace {

std::string FriendsSeenBy(Program& client) {
  return In(client, [] {
    const FriendStateMsg& friends = SocialNet::Now().Friends;
    std::string text;
    for (size_t i = 0; i < friends.ids.size(); ++i)
      text += (i == 0 ? "" : " ") + friends.names[i] + (friends.online[i] ? "@" + friends.maps[i] : "");
    return text;
  });
}

}  // namespace

TEST_F(Company, KnowsItsFriends) {
  EXPECT_EQ(Answer(*ali, FriendOp::Add, "VELI"), "FRIEND_ADDED");
  EXPECT_EQ(News(*veli), "FRIEND_ADDED_YOU");
  for (const FriendOp op : {FriendOp::Remove, FriendOp::Add, FriendOp::Remove, FriendOp::Add})
    Answer(*ali, op, "6");
  EXPECT_EQ(News(*veli), "") << "told once";
  EXPECT_EQ(FriendsSeenBy(*ali), "Veli@3/1");
  EXPECT_EQ(FriendsSeenBy(*veli), "") << "it goes one way";
  EXPECT_EQ(Answer(*ali, FriendOp::Add, "#6"), "FRIEND_ALREADY");
  EXPECT_EQ(Answer(*ali, FriendOp::Add, "Hasan"), "FRIEND_NOT_FOUND");
  EXPECT_EQ(Answer(*ali, FriendOp::Add, "5"), "FRIEND_SELF");

  world.Drop(*veli);
  world.Run(4s);
  EXPECT_EQ(FriendsSeenBy(*ali), "Veli");
  In(world.server(), [&] { Of<PlayerShipProfileOnline>(kVeli).ServerRenameByStaff("Deli Veli", "Staff"); });
  world.Arrive(kVeli, "Veli");
  EXPECT_EQ(News(*ali), "FRIEND_ONLINE");
  world.Run(3s);
  EXPECT_EQ(FriendsSeenBy(*ali), "Deli Veli@3/1");
  EXPECT_EQ(In(world.server(), [] { return PlayerSaveUtility::LoadString(kAli, "Friends"); }), "6:Deli Veli");
}

TEST_F(Company, HearsOnceFromWhoeverComesAndGoes) {
  Answer(*ali, FriendOp::Add, "6");
  EXPECT_EQ(News(*veli), "FRIEND_ADDED_YOU");
  world.Drop(*ali);
  world.Run(1s);
  Program& again = Come(kAli, "Ali");
  EXPECT_EQ(Answer(again, FriendOp::Remove, "6"), "");
  EXPECT_EQ(Answer(again, FriendOp::Add, "6"), "FRIEND_ADDED");
  EXPECT_EQ(News(*veli), "");
}

TEST_F(Company, InvitesAFriendAndNobodyWhoseNameIsHisNumber) {
  Program& stranger = Come(7, "1907");
  Program& can = Come(1907, "Can");
  Answer(*ali, FriendOp::Add, "Can");
  In(*ali, [] { Scene::Current().First<FriendPanelUI>()->Open(); });
  world.Run(500ms);
  In(*ali,
     [] { Scene::Current().FindByName("Friends")->FindBelow("Invite")->Get<UiButton>()->onClick.Raise(); });
  world.Run(500ms);
  const auto invitedBy = [](Program& client) {
    return In(client, [] { return SocialNet::Now().PendingInviteFrom; });
  };
  EXPECT_EQ(invitedBy(can), kAli);
  EXPECT_EQ(invitedBy(stranger), 0);
}

// A changed client asks as often as it likes.
TEST_F(Company, IsToldOfFriendsOnceASecond) {
  Answer(*ali, FriendOp::Add, "VELI");
  world.Run(1s);
  const auto answers = [&] { return In(*ali, [] { return SocialNet::Now().StateVersion; }); };
  const int32_t before = answers();
  for (int i = 0; i < 40; ++i) {
    if (i == 39) Place(kVeli, 4, kMiddle);
    In(*ali, [] { SocialNet::SendFriend(FriendOp::Refresh); });
    world.Run(50ms);
  }
  world.Run(2s);
  EXPECT_EQ(answers() - before, 3);
  EXPECT_EQ(FriendsSeenBy(*ali), "Veli@4/1") << "the last question has its answer";
}

TEST_F(Company, ReadsFullFriendLists) {
  In(world.server(), [] {
    std::string friends = "x;:y;0:nobody;6:Veli";
    for (int i = 100; i < 129; ++i) friends += ";" + std::to_string(i) + ":";
    PlayerSaveUtility::SaveString(7, "Friends", friends);
  });
  Program& can = Come(7, "Can");
  EXPECT_EQ(In(can, [] { return SocialNet::FriendCount(); }), 30);
  EXPECT_EQ(In(can, [] { return SocialNet::Now().Friends.names[1]; }), "#100");
  EXPECT_EQ(Answer(can, FriendOp::Add, "Ali"), "FRIEND_FULL");
}

TEST_F(Company, KeepsNamesThatAreWordsOfTheGame) {
  In(*veli, [] {
    Content().items.Add({.itemId = "powder", .displayName = "Barut", .nameKey = "ITEM_POWDER"});
    LocalizationManager::Instance()->SetLanguage(GameLanguage::English);
    EXPECT_EQ(ItemNameLocalizer::Localize("Barut"), "Powder");
  });
  In(world.server(), [&] {
    for (const char* key : {"FRIEND_ADDED_YOU", "GROUP_JOINED", "BOUNTY_CLAIMED"}) {
      Network::Current().SendTo(*world.ShipOf(kVeli)->connection(),
                                GroupNoticeMsg{.key = key, .a = "Barut", .b = "Eylül", .c = "5"});
    }
  });
  world.Run(200ms);
  In(*veli, [] {
    const auto notices = Scene::Current().First<LogbookPanelUI>()->GetEntriesNewestFirst();
    EXPECT_EQ(notices.at(0).message, "Barut joined the group.");
    EXPECT_EQ(notices.at(1).message, "Barut added you as a friend.");
    EXPECT_EQ(ChatLineText(ChatHistory::Current().Of(ChatChannel::General).back()),
              "<color=#FF6B5A>Barut sank the wanted Eylül and claimed 5 gold!</color>");
  });
}
