#include "Company.h"
#include "common/maps/OwnShip.h"
#include "game/accounts/PlayerAfkLogoutWatcher.h"
#include "game/progression/PlayerRankingStatsOnline.h"

namespace {

std::string GroupSeenBy(Program& client) {
  return In(client, [] {
    const GroupStateMsg& group = SocialNet::Now().Group;
    std::string text;
    for (size_t i = 0; i < group.ids.size(); ++i) {
      text += (i == 0 ? "" : " ") + group.names[i] + (group.ids[i] == group.leader ? "*" : "") +
              (group.online[i] ? "@" + group.maps[i] : "");
    }
    return text;
  });
}

}  // namespace

TEST_F(Company, SharesWhatItSinks) {
  constexpr int32_t kCan = 7, kEfe = 8;
  Program& can = Come(kCan, "Can");
  Program& efe = Come(kEfe, "Efe");
  EXPECT_EQ(Answer(*ali, GroupOp::Invite, " veli "), "GROUP_INVITE_SENT");
  EXPECT_EQ(In(*veli, [] { return SocialNet::Now().PendingInviteName; }), "Ali");
  EXPECT_EQ(Answer(*veli, GroupOp::Accept, "5"), "GROUP_JOINED");
  world.Run(1s);
  EXPECT_EQ(Answer(*veli, GroupOp::Invite, "#7"), "GROUP_INVITE_SENT") << "any member may";
  EXPECT_EQ(Answer(can, GroupOp::Accept, "6"), "GROUP_JOINED");
  EXPECT_EQ(GroupSeenBy(*ali), "Ali*@3/1 Veli@3/1 Can@3/1");
  EXPECT_TRUE(In(*ali, [] { return SocialNet::IAmLeader(); }));

  const auto points = [&](int32_t account) {
    return Of<PlayerRankingStatsOnline>(account).battlePoint.Get();
  };
  In(world.server(), [&] { Stats(kEfe).currentHp = 1; });
  Attack(*ali, kEfe);
  ASSERT_TRUE(world.RunUntil([&] { return Stats(kEfe).isDead.Get(); }));
  EXPECT_EQ(News(can), "GROUP_BP_SHARE");
  EXPECT_EQ(points(kAli), 7) << "20 for three, rounded up";
  EXPECT_EQ(points(kCan), 7);
  In(world.server(), [&] { Stats(kVeli).currentHp = 1; });
  Attack(*ali, kVeli);
  ASSERT_TRUE(world.RunUntil([&] { return Stats(kVeli).isDead.Get(); }));
  EXPECT_EQ(points(kAli), 7) << "nothing for one's own";
  EXPECT_EQ(In(efe, [] { return SocialNet::Now().Kills.size(); }), 2u) << "but all hear of it";
}

TEST_F(Company, GoesOnWithoutItsLeader) {
  Program& can = Come(7, "Can");
  for (Program* guest : {veli, &can}) {
    world.Run(2s);
    Answer(*ali, GroupOp::Invite, guest == veli ? "6" : "7");
    Answer(*guest, GroupOp::Accept, "5");
  }
  EXPECT_EQ(Answer(*veli, GroupOp::Kick, "7"), "GROUP_NOT_LEADER");
  world.Drop(*ali);
  world.Run(1s);
  EXPECT_EQ(GroupSeenBy(can), "Ali Veli*@3/1 Can@3/1");
  for (Program* client : {veli, &can})
    In(*client, [] { OfOwnShip<PlayerAfkLogoutWatcher>()->afkSeconds = 3600; });
  world.frameStep = 0.3;
  world.Run(901s);
  EXPECT_EQ(Answer(can, GroupOp::Refresh), "GROUP_LEFT") << "who stays away too long";
  EXPECT_EQ(Answer(*veli, GroupOp::Kick, "7"), "GROUP_DISBANDED GROUP_KICKED_OTHER");
  EXPECT_EQ(News(can), "GROUP_KICKED");
  EXPECT_EQ(GroupSeenBy(can) + GroupSeenBy(*veli), "");
}

// Whoever is in his group finds him although he hides.
TEST_F(Company, AcceptsNobodyWhoseNameHeHasNotRead) {
  Program& can = Come(7, "Can");
  Answer(*ali, GroupOp::Invite, "Veli");
  Answer(can, GroupOp::Invite, "Veli");
  EXPECT_EQ(Answer(*veli, GroupOp::Accept, "5"), "GROUP_INVITE_EXPIRED") << "Ali was there before Can";
  Answer(*veli, GroupOp::Decline, "5");
  EXPECT_EQ(GroupSeenBy(can) + News(can), "") << "nobody has answered him yet";
  EXPECT_EQ(Answer(*veli, GroupOp::Accept, "7"), "GROUP_JOINED");
}

// An open window asks for the group by itself, at any moment.
TEST_F(Company, MayInviteWhileAWindowAsks) {
  EXPECT_EQ(Answer(*ali,
                   [] {
                     SocialNet::Send(GroupOp::Refresh);
                     SocialNet::Send(GroupOp::Invite, "Veli");
                   }),
            "GROUP_INVITE_SENT");
}

// A changed client may send what it likes.
TEST_F(Company, InvitesNobodyWithoutEnd) {
  const auto shown = [&] {
    return In(*veli, [] { return std::exchange(SocialNet::Now().PendingInviteFrom, 0); });
  };
  Answer(*ali, GroupOp::Invite, "Veli");
  EXPECT_EQ(shown(), kAli);
  EXPECT_EQ(Answer(*veli, GroupOp::Decline, "5"), "");
  EXPECT_EQ(News(*ali), "GROUP_DECLINED");
  for (int i = 0; i < 8; ++i) {
    world.Run(2s);
    EXPECT_EQ(Answer(*ali, GroupOp::Invite, "Veli"), "GROUP_SLOW_DOWN");
  }
  EXPECT_EQ(shown(), 0);
  world.Run(10s);
  EXPECT_EQ(Answer(*ali, GroupOp::Invite, "Veli"), "GROUP_INVITE_SENT");
  EXPECT_EQ(shown(), kAli);
  world.Run(61s);
  EXPECT_EQ(Answer(*veli, GroupOp::Accept, "5"), "GROUP_INVITE_EXPIRED");
  EXPECT_EQ(Answer(*ali, GroupOp::Invite, std::string(60, 'x')), "GROUP_NOT_FOUND");
  EXPECT_EQ(Answer(*ali, GroupOp::Invite, "#5"), "GROUP_SLOW_DOWN") << "soon after another";
  world.Run(1s);
  EXPECT_EQ(Answer(*ali, GroupOp::Invite, "#5"), "GROUP_SELF");
}

TEST_F(Company, MayAskAgainWhoHadToLeaveAnotherGroupFirst) {
  Program& can = Come(7, "Can");
  Answer(*ali, GroupOp::Invite, "Veli");
  Answer(*veli, GroupOp::Invite, "Can");
  Answer(can, GroupOp::Accept, "6");
  EXPECT_EQ(Answer(*veli, GroupOp::Accept, "5"), "GROUP_ALREADY_IN");
  Answer(*veli, GroupOp::Leave);
  EXPECT_EQ(Answer(*ali, GroupOp::Invite, "Veli"), "GROUP_INVITE_SENT");
}

TEST_F(Company, MayAskAgainWhoLostHisLineBeforeHeAnswered) {
  Answer(*ali, GroupOp::Invite, "Veli");
  world.Drop(*veli);
  world.Run(1s);
  veli = &Come(kVeli, "Veli");
  EXPECT_EQ(Answer(*ali, GroupOp::Invite, "Veli"), "GROUP_INVITE_SENT");
  world.Run(2s);
  Come(kVeli, "Veli");  // before the server has noticed
  EXPECT_EQ(Answer(*ali, GroupOp::Invite, "Veli"), "GROUP_INVITE_SENT");
}
