#include "common/content/Catalogues.h"
#include "common/saving/PlayerSaveUtility.h"
#include "economy/Harbour.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/InviteCodes.h"
#include "game/social/PlayerInviteOnline.h"
#include "game/store/PlayerRedeemOnline.h"

namespace {

// Ali is new. Veli, whose code he has, plays too; Can has played and is ashore.
struct Newcomer : Harbour {
  static constexpr int32_t kVeli = 6, kCan = 7;
  std::map<Program*, std::string> told;

  Newcomer() {
    In(world.server(), [] {
      AgreeOnGifts();
      PlayerSaveUtility::SaveInt(kCan, "HasSave", 1);
      PlayerSaveUtility::SaveString(kCan, "Invite_MyName", "Can:Baba");
    });
  }

  static void AgreeOnGifts() {
    Content().invites.value = {.requiredLevel = 5,
                               .welcomeReward = {.gold = 500, .items = {{"patch", 3}}},
                               .tiers = {{1, {.pearl = 70}}, {2, {.pearl = 90}}}};
    Content().items.Add({.itemId = "patch", .displayName = "Yama"});
  }
  Program& Come(int32_t account, const std::string& name) {
    Program& client = world.Arrive(account, name);
    In(client, [&] {
      AgreeOnGifts();
      Own().answered.SubscribeForever(
          [this, &client](bool, const std::string& message) { told[&client] = message; });
    });
    return client;
  }
  static PlayerInviteOnline& Own() {
    return *Network::Current().localPlayer()->object().Get<PlayerInviteOnline>();
  }
  std::string Answer(Program& client) {
    world.Run(1100ms);
    return std::exchange(told[&client], {});
  }
  std::string Enter(Program& client, const std::string& code) {
    Answer(client);
    In(client, [&] { Own().ToServer<&PlayerInviteOnline::CmdEnterCode>(code); });
    return Answer(client);
  }
  std::string Claim(Program& client, int32_t tier) {
    Answer(client);
    In(client, [&] { Own().ToServer<&PlayerInviteOnline::CmdClaim>(tier); });
    return Answer(client);
  }
  static std::string Text(std::string_view key) { return PlayerInviteOnline::Message(key); }
  void Rise(int32_t account) {
    In(world.server(),
       [&] { world.ShipOf(account)->object().Get<PlayerLevelOnline>()->ServerAdminSetMaxLevel(); });
    world.Run(1s);
  }
  std::string GuestsOf(int32_t account) {
    return In(world.server(), [&] { return PlayerSaveUtility::LoadString(account, "Invite_Friends"); });
  }
};

}  // namespace

TEST_F(Newcomer, CountsForHisFriend) {
  Program &ali = Come(kAli, "Ali"), &veli = Come(kVeli, "Veli");
  EXPECT_TRUE(In(ali, [] { return Own().CanEnterCode(); }));
  const int64_t gold = Of<PlayerWalletOnline>().gold;
  EXPECT_EQ(Enter(ali, InviteCodes::Encode(kVeli)),
            "Davet kodu kabul edildi! Hoş geldin hediyen: 500 Altın + 3x Yama");
  EXPECT_EQ(Of<PlayerWalletOnline>().gold, gold + 500);
  EXPECT_EQ(In(ali, [] { return Own().invitedByName.Get(); }), "Veli");
  EXPECT_EQ(told[&veli], Text("INVITE_NEW_FRIEND"));
  EXPECT_EQ(In(veli, [] { return Own().pendingCount.Get(); }), 1);
  EXPECT_EQ(Claim(veli, 0), Text("INVITE_ERR_LOCKED"));

  Rise(kAli);
  EXPECT_EQ(told[&veli], Text("INVITE_FRIEND_QUALIFIED"));
  const auto& purse = *world.ShipOf(kVeli)->object().Get<PlayerWalletOnline>();
  const int64_t pearls = purse.pearl;
  EXPECT_EQ(Claim(veli, 0), "Ödül alındı: 70 İnci");
  EXPECT_EQ(Claim(veli, 0), Text("INVITE_ERR_CLAIMED"));
  EXPECT_EQ(Claim(veli, 1), Text("INVITE_ERR_LOCKED"));
  EXPECT_EQ(Claim(veli, 30), Text("INVITE_ERR_NOT_READY"));
  EXPECT_EQ(purse.pearl, pearls + 70);
}

TEST_F(Newcomer, CountsForAFriendAshore) {
  Program& ali = Come(kAli, "Ali");
  Enter(ali, InviteCodes::Encode(kCan));
  EXPECT_EQ(GuestsOf(kCan), "5:0:Ali");
  EXPECT_EQ(In(ali, [] { return Own().invitedByName.Get(); }), "Can Baba");
  Rise(kAli);
  EXPECT_EQ(GuestsOf(kCan), "5:1:Ali");
  Program& can = Come(kCan, "Can");
  EXPECT_EQ(In(can, [] { return Own().qualifiedCount.Get(); }), 1);
}

TEST_F(Newcomer, IsToldWhyACodeDoesNotWork) {
  In(world.server(), [] { PlayerSaveUtility::SaveInt(kCan, "Invite_By", kAli); });
  Program &ali = Come(kAli, "Ali"), &old = Come(kCan, "Can");
  const std::string valid = InviteCodes::Encode(kVeli);
  struct Case {
    std::string code;
    std::string_view answer;
  };
  for (const Case& each :
       {Case{"HELLO", "INVITE_ERR_BAD_CODE"}, Case{valid, "INVITE_ERR_BAD_CODE"},  // nobody
        Case{InviteCodes::Encode(kAli), "INVITE_ERR_OWN_CODE"},
        Case{InviteCodes::Encode(kCan), "INVITE_ERR_CIRCULAR"}})
    EXPECT_EQ(Enter(ali, each.code), Text(each.answer)) << each.code;
  EXPECT_EQ(Enter(old, valid), Text("INVITE_ERR_ALREADY"));

  Come(kVeli, "Veli");
  In(world.server(), [&] { Of<PlayerItemInventoryOnline>().ServerAddItem("patch", INT32_MAX - 1); });
  EXPECT_EQ(Enter(ali, valid), Text("INVITE_ERR_NO_SPACE"));
  EXPECT_EQ(GuestsOf(kVeli), "") << "nothing has happened";
  Rise(kAli);
  EXPECT_EQ(Enter(ali, valid), Text("INVITE_ERR_TOO_LATE"));
}

TEST_F(Newcomer, MayTypeItWhereCodesAreRedeemed) {
  Program& ali = Come(kAli, "Ali");
  std::string answer;
  const auto redeem = [&](const std::string& code) {
    world.Run(3s);
    In(ali, [&] {
      auto* codes = Network::Current().localPlayer()->object().Get<PlayerRedeemOnline>();
      codes->answered.SubscribeForever([&answer](bool, const std::string& message) { answer = message; });
      codes->ToServer<&PlayerRedeemOnline::CmdRedeemCode>(code);
    });
    world.Run(300ms);
    return std::exchange(answer, {});
  };
  for (int i = 0; i < 12; ++i)
    EXPECT_EQ(redeem(InviteCodes::Encode(kAli)), Text("INVITE_ERR_OWN_CODE")) << "no guess";
  EXPECT_TRUE(redeem(InviteCodes::Encode(kCan)).starts_with(Text("INVITE_OK_ENTERED").substr(0, 20)));
}
