#include <gmock/gmock.h>

#include "Harbour.h"
#include "base/Files.h"
#include "base/Log.h"
#include "engine/Input.h"
#include "game/store/PlayerRedeemOnline.h"

namespace {

using testing::HasSubstr;

struct RedeemTest : Harbour {
  Program& client = world.Arrive(kAli);
  std::string last;

  RedeemTest() {
    In(world.server(), [] {
      Catalogues& content = Content();
      content.redeemCodes.Add({.code = "Welcome",
                               .goldReward = 500,
                               .itemRewards = {{"patch", 3}, {"iron", 20}, {"no such thing", 1}}});
      content.redeemCodes.Add({.code = "mistyped", .itemRewards = {{"no such thing", 1}}});
      content.redeemCodes.Add({.code = "OLD", .expiryDate = "2020-01-01", .goldReward = 500});
      content.redeemCodes.Add(
          {.code = "TOO_MUCH", .goldReward = 500, .itemRewards = {{"patch", 2'000'000'000}}});
    });
    world.Run(2s);
    In(client, [&] {
      Redeemer().answered.SubscribeForever([this](bool, const std::string& message) { last = message; });
    });
  }
  static PlayerRedeemOnline& Redeemer() {
    return *Network::Current().localPlayer()->object().Get<PlayerRedeemOnline>();
  }
  // The answer; empty for none.
  std::string Redeem(const std::string& code, UtcTime::duration after = 3s) {
    last.clear();
    world.Run(after);
    In(client, [&] { Redeemer().ToServer<&PlayerRedeemOnline::CmdRedeemCode>(code); });
    world.Run(300ms);
    return last;
  }
  void WriteCodes(std::string_view json) {
    const Path file = world.server().dataFolder / "live/redeem_codes.json";
    std::filesystem::create_directories(file.parent_path());
    WriteFile(file, json);
  }
  int64_t Gold() { return Of<PlayerWalletOnline>().gold; }
};

}  // namespace

TEST_F(RedeemTest, GivesAllOfACodeOnce) {
  const int64_t gold = Gold();
  EXPECT_THAT(Redeem("  welcome "), HasSubstr("+20x Gülle"));
  EXPECT_EQ(Gold(), gold + 500);
  EXPECT_EQ(Of<PlayerItemInventoryOnline>().GetItemAmount("patch"), 3);
  EXPECT_THAT(Redeem("WELCOME"), HasSubstr("zaten"));
  EXPECT_THAT(Redeem("old"), HasSubstr("süresi"));
  for (int i = 0; i < 2; ++i) EXPECT_THAT(Redeem("mistyped"), HasSubstr("Hata")) << "it stays open";
  EXPECT_EQ(Gold(), gold + 500);

  // Operators' codes, and those that do not fit, which stay open.
  WriteCodes(R"({"codes": [{"code": "fresh", "goldReward": 70}]})");
  EXPECT_THAT(Redeem("Fresh", 12s), HasSubstr("+70"));
  EXPECT_THAT(Redeem("too_much"), HasSubstr("sığmıyor"));
  EXPECT_EQ(Gold(), gold + 570);
}

TEST_F(RedeemTest, MistakesInTheFileAreNamedAtOnce) {
  const LogRecorder log;
  WriteCodes(
      R"({"codes": [{"code": "SECRET", "expiryDate": "31 August", "itemRewards": [{"itemId": "powdre"}]}]})");
  world.Run(7s);
  EXPECT_EQ(log.Count("31 August"), 1);
  EXPECT_EQ(log.Count("'powdre'"), 1);
  EXPECT_FALSE(log.Has("SECRET")) << "it is worth money";
}

TEST_F(RedeemTest, AMisspeltCodeRestsUntilItIsMended) {
  const LogRecorder log;
  WriteCodes(R"({"codes": [{"code": "welcome", "pearlReward": 5, "goldRewrad": 70},
                           {"code": "fresh", "goldReward": 70}]})");
  EXPECT_THAT(Redeem("welcome", 7s), HasSubstr("Hata"));
  EXPECT_TRUE(log.Has("goldRewrad"));
  EXPECT_THAT(Redeem("fresh"), HasSubstr("+70"));
  WriteCodes(R"({"codes": [{"code": "welcome", "pearlReward": 5, "goldReward": 70}]})");
  EXPECT_THAT(Redeem("welcome", 7s), HasSubstr("+70"));
}

TEST_F(RedeemTest, NobodyGuessesCodes) {
  for (int i = 0; i < 5; ++i) EXPECT_THAT(Redeem("guess", 1s), HasSubstr("Geçersiz"));
  EXPECT_EQ(Redeem("welcome", 1s), "") << "the sixth in ten seconds";
  world.Run(5s);
  for (int i = 0; i < 5; ++i) EXPECT_THAT(Redeem("guess"), HasSubstr("Geçersiz"));
  EXPECT_THAT(Redeem("welcome"), HasSubstr("Çok fazla"));
  for (const float x : {10.0f, 20.0f, 30.0f}) {
    world.Run(200s);
    In(client, [x] { Input::Current().mouse = {x, 0}; });  // who does nothing is logged out
  }
  EXPECT_THAT(Redeem("welcome"), HasSubstr("başarıyla"));
}
