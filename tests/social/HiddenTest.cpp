#include "Company.h"
#include "common/maps/OwnShip.h"
#include "game/accounts/PlayerSpyOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/social/PlayerGuildOnline.h"

namespace {

// Veli was seen on map 3/1, hid his ship there and sailed on to 4/1.
struct Hidden : Company {
  using By = PlayerStealthOnline::By;
  std::string heard;

  Hidden() {
    In(*ali, [this] {
      OfOwnShip<PlayerSpyOnline>()->spyAnswered.SubscribeForever(
          [this](const std::string& answer) { heard = answer; });
    });
  }
  void Hide(By whom) {
    In(world.server(), [&] { Of<PlayerStealthOnline>(kVeli).ServerHide(3600, whom); });
  }
  void HideAndSail(By whom) {
    Hide(whom);
    Place(kVeli, 4, kMiddle);
  }
  std::string MapOfFriend() {
    Answer(*ali, FriendOp::Refresh);
    world.Run(1s);
    return In(*ali, [] { return SocialNet::Now().Friends.maps.at(0); });
  }
  std::string MapInGroup() {
    Answer(*ali, GroupOp::Refresh);
    world.Run(1s);
    return In(*ali, [] { return SocialNet::Now().Group.maps.at(1); });
  }
  std::string Spy() {
    In(world.server(), [&] { Of<PlayerWalletOnline>(kAli).ServerAddPearl(500); });
    In(*ali, [] { OfOwnShip<PlayerSpyOnline>()->ToServer<&PlayerSpyOnline::CmdSpyTarget>("Veli"); });
    world.Run(2s);
    return heard.substr(0, heard.rfind('/') + 2);
  }
};

}  // namespace

TEST_F(Hidden, IsWhereStrangersSawHimLast) {
  Answer(*ali, FriendOp::Add, "Veli");
  HideAndSail(By::Light);
  EXPECT_EQ(MapOfFriend(), "3/1");
  EXPECT_EQ(Spy(), "Veli konumu: 4/1");
  const auto sailTogether = [&](int32_t guildId) {
    In(world.server(), [&] {
      for (const int32_t account : {kAli, kVeli}) Of<PlayerGuildOnline>(account).guildId = guildId;
    });
  };
  sailTogether(9);
  EXPECT_EQ(MapOfFriend(), "4/1");
  sailTogether(0);
  Answer(*ali, GroupOp::Invite, "Veli");
  Answer(*veli, GroupOp::Accept, "5");
  EXPECT_EQ(MapInGroup(), "4/1");
  EXPECT_EQ(MapOfFriend(), "4/1");

  // Somebody of the staff, who begins to watch others.
  HideAndSail(By::Staff);
  Place(kVeli, 5, kMiddle);
  EXPECT_EQ(MapInGroup(), "4/1");
  EXPECT_EQ(Spy(), "Veli konumu: 4/1");
  Answer(*ali, GroupOp::Leave);
  EXPECT_EQ(MapOfFriend(), "3/1");
  In(world.server(), [&] { Of<PlayerStealthOnline>(kVeli).ServerBreakInvisible(); });
  EXPECT_EQ(MapOfFriend(), "5/1");
}

// A stake that one cannot pay is refused without a word to the other.
TEST_F(Hidden, IsNotFoundByChallenges) {
  const auto challenge = [&] { return Answer(*ali, DuelOp::Challenge, "Veli", 1'000'000); };
  EXPECT_EQ(challenge(), "DUEL_NO_GOLD");
  Hide(By::Light);
  EXPECT_EQ(challenge(), "DUEL_TOO_FAR");
  In(world.server(), [&] { Stats(kVeli).isDead = true; });
  EXPECT_EQ(challenge(), "DUEL_TOO_FAR") << "nor whether he is busy";
  Place(kVeli, 4, kMiddle);
  EXPECT_EQ(challenge(), "DUEL_TOO_FAR");
  Place(kAli, 4, kMiddle);
  EXPECT_EQ(challenge(), "DUEL_OTHER_MAP");
}
