#include "common/saving/ActivityLog.h"

#include <gmock/gmock.h>

#include "support/ServerProgram.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct Activity : testing::Test {
  ServerProgram server{Path()};

  static void Gold(int64_t delta, Caller caller = {"PlayerQuestOnline", "CmdFinish"}) {
    ActivityLog::Money(nullptr, 7, "gold", delta, 12'000, caller, "Ali");
  }
  static ServerAuditLog::Entry Last() { return ServerAuditLog::Current().Latest(1, {}).at(0); }
};

}  // namespace

TEST_F(Activity, SaysWhereMoneyAndGoodsComeFrom) {
  Gold(1500);
  EXPECT_EQ(Last().message, "+1,500 Altın · quest · bakiye 12,000");
  EXPECT_EQ(Last().dataJson,
            R"({"cur":"gold","delta":1500,"bal":12000,"src":"quest","via":"PlayerQuestOnline.CmdFinish"})");
  Gold(-5, {"PlayerGuildOnline", "CmdDonate"});
  EXPECT_EQ(Last().message, "-5 Altın · guild_donate · bakiye 12,000");
  Gold(1, {"PlayerGuildOnline", "CmdOther"});
  EXPECT_THAT(Last().message, HasSubstr("· guild ·"));
  {
    const auto context = ActivityLog::Context("staff", "ödül\ngünü", "staff:Can");
    ActivityLog::Item(nullptr, 7, "ammo", "fire", "", 3, -1, {"Nobody", "Knows"});
    EXPECT_EQ(Last().kind, "item.gain");
    EXPECT_EQ(Last().actor, "staff:Can");
    EXPECT_EQ(Last().severity, AuditSeverity::Notice);
    EXPECT_EQ(Last().message, "+3 fire · staff: ödül\ngünü");
    EXPECT_EQ(Last().dataJson, R"({"type":"ammo","id":"fire","nm":"fire","delta":3,"bal":-1,"src":"staff",)"
                               R"("det":"ödül günü","via":"Nobody.Knows"})");
  }
  {
    const auto restoring = ActivityLog::Suppress();
    Gold(99);
    ActivityLog::Event(nullptr, "player.map", "moved");
    EXPECT_EQ(Last().kind, "player.map");
  }
  Gold(1, {"Nobody", "Knows"});
  EXPECT_THAT(Last().message, HasSubstr("· code ·"));
  EXPECT_EQ(Last().id, 6) << "nothing was recorded for what was suppressed";
}

TEST_F(Activity, TurnsAMarketContextIntoOnePurchase) {
  {
    const auto purchase = ActivityLog::Context("vip_market", "Barut");
    Gold(-500);
    Gold(-500);
    Gold(-70);
    Gold(70);  // given back
    EXPECT_THAT(Last().message, HasSubstr(" (iade) · bakiye"));
    ActivityLog::Money(nullptr, 7, "pearl", -20, 0, Caller::Here());
    ActivityLog::Item(nullptr, 7, "ammo", "powder", "Barut", 10, 10, Caller::Here());
  }
  const auto record = Last();
  EXPECT_EQ(record.kind, "market.purchase");
  EXPECT_EQ(record.message, "VIP Market: Barut · 1,000 gold, 20 pearl");
  EXPECT_THAT(record.dataJson, testing::MatchesRegex(R"(\{"key":"p-1781524800000-7-[0-9a-f]{6}","t":.*)"));
  EXPECT_THAT(record.dataJson, HasSubstr(R"("acc":7,"name":"Ali","market":"vip","item":"Barut",)"
                                         R"("paid":[{"cur":"gold","n":1000},{"cur":"pearl","n":20}],)"
                                         R"("got":[{"type":"ammo","id":"powder","nm":"Barut","n":10}]})"));
  {
    const auto refunded = ActivityLog::Context("market", "Barut");
    Gold(-500);
    Gold(500);
  }
  EXPECT_EQ(Last().kind, "money.gold") << "nothing was bought";
}

TEST_F(Activity, MeasuresSessions) {
  ActivityLog::SessionStarted(7);
  server.Run(90.5);
  EXPECT_EQ(ActivityLog::SessionEnded(7), 90);
  EXPECT_EQ(ActivityLog::SessionEnded(7), -1);
}
