#include <gtest/gtest.h>

#include "base/Log.h"
#include "common/GameCalendar.h"
#include "common/content/PurchaseDefinitions.h"
#include "common/operators/BetaBoost.h"
#include "common/operators/ConnectionIp.h"
#include "common/operators/LiveConfig.h"
#include "engine/Scene.h"
#include "game/server/ServerRestartManager.h"
#include "net/NetworkIdentity.h"
#include "support/AtSea.h"
#include "support/ServerProgram.h"
#include "support/World.h"

TEST(LiveConfig, FollowsItsFiles) {
  const TemporaryFolder folder;
  ServerProgram server(folder.path());
  std::filesystem::create_directories(LiveConfig::Dir());
  LiveConfig::Open(Scene::Current().Build("Server", [](Object&) {}).Add<Component>());
  int changes = 0;
  const auto keep = [&](const char* name, std::string_view text) {
    const Path file = LiveConfig::Dir() / name;
    WriteFile(file, text);
    std::filesystem::last_write_time(file, std::filesystem::file_time_type::clock::now() + 1s * ++changes);
    server.Run(3.1);
  };
  const LogRecorder log;
  EXPECT_EQ(BetaBoost::Xp(10), 10);

  keep("boosts.cfg", "XP = 3 # summer\r\nloot=0\nquest=250\nquest\n=7\nxp=many\n");
  EXPECT_EQ(BetaBoost::Xp(10), 30);
  EXPECT_EQ(BetaBoost::Xp(2'000'000'000), INT32_MAX);
  EXPECT_EQ(BetaBoost::Xp(-5), -5);
  EXPECT_EQ(BetaBoost::Loot(int64_t{10}), 10);
  EXPECT_EQ(BetaBoost::QuestCount(2), 200);
  EXPECT_EQ(log.Count("anlaşılmadı"), 3);
  const Path boosts = LiveConfig::Dir() / "boosts.cfg", aside = boosts.string() + "~";
  for (int i = 0; i < 24; ++i) {
    std::filesystem::rename(boosts, aside);
    if (i < 12) WriteFile(boosts, "");
    server.Run(0.4);
    std::filesystem::rename(aside, boosts);
    server.Run(0.7);
    EXPECT_EQ(LiveConfig::XpMultiplier(), 3) << "another file takes its place";
  }
  std::filesystem::remove(boosts);
  server.Run(3.6);
  EXPECT_EQ(LiveConfig::XpMultiplier(), 1);

  keep("beta_players.txt", "42\n0\n-7\nabc\n43 # tester\n");
  EXPECT_TRUE(LiveConfig::IsBetaPlayer(42) && LiveConfig::IsBetaPlayer(43));
  EXPECT_FALSE(LiveConfig::IsBetaPlayer(0) || LiveConfig::IsBetaPlayer(-7));

  keep("redeem_codes.json",
       R"({"codes":[{"code":" yaz26 ","goldReward":1},{"code":"YAZ26","goldReward":2},{}]})");
  ASSERT_TRUE(LiveConfig::RedeemCodes()->contains("YAZ26"));
  EXPECT_EQ(LiveConfig::RedeemCodes()->at("YAZ26").goldReward, 2);
  for (const char* bad : {R"({"codes":[{"code":"SECRET)", R"({"codes":[{"code":"SECRET" "x"}]})", "{}"}) {
    keep("redeem_codes.json", bad);
    EXPECT_EQ(LiveConfig::RedeemCodes()->size(), 1u) << bad;
  }
  EXPECT_EQ(log.Count("redeem_codes.json okunamadı"), 3);
  EXPECT_FALSE(log.Has("SECRET") || log.Has("YAZ26")) << "codes are worth money";
}

TEST(LiveConfig, GoesOnWithItsLastGoodFilesAfterAStart) {
  const TemporaryFolder folder;
  const Path codes = folder.path() / "live/redeem_codes.json", copy = codes.string() + ".good";
  std::filesystem::create_directories(codes.parent_path());
  const auto codesAfterAStart = [&](std::string_view text) {
    WriteFile(codes, text);
    const ServerProgram server(folder.path());
    LiveConfig::Open(Scene::Current().Build("Server", [](Object&) {}).Add<Component>());
    return LiveConfig::RedeemCodes()->size();
  };
  EXPECT_EQ(codesAfterAStart(R"({"codes":[{"code":"YAZ26"}]})"), 1u);
  EXPECT_EQ(std::filesystem::status(copy).permissions(),
            std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
  const LogRecorder log;
  EXPECT_EQ(codesAfterAStart("{"), 1u);
  EXPECT_EQ(log.Count("eski liste korunuyor"), 1);
  std::filesystem::remove(copy);
  EXPECT_EQ(codesAfterAStart("{"), 0u);
  EXPECT_EQ(log.Count("eski liste korunuyor"), 1) << "there is none";
}

TEST(LiveConfig, TellsAHostWhoBeginsAgainOnce) {
  const TemporaryFolder folder;
  ServerProgram program(folder.path());
  BeginGame();
  for (int game = 0; game < 2; ++game) {
    Network::Current().Stop();
    Network::Current().StartHost();
    program.Run(1);
  }
  const LogRecorder log;
  WriteFile(LiveConfig::Dir() / "boosts.cfg", "xp=2");
  program.Run(7);
  EXPECT_EQ(log.Count("XP x2"), 1);
}

TEST(ConnectionIp, KnowsWhoSharesAnAddress) {
  const std::pair<const char*, const char*> cases[] = {{" ::ffff:10.0.0.1 ", "10.0.0.1"},
                                                       {"fe80::1%eth0", "fe80::1"},
                                                       {"", nullptr},
                                                       {"127.0.0.1", nullptr},
                                                       {"::ffff:127.0.0.1", nullptr},
                                                       {"::1", nullptr},
                                                       {"localhost", nullptr}};
  for (const auto& [address, normal] : cases) {
    EXPECT_EQ(ConnectionIp::Normalize(address).value_or("none"), normal ? normal : "none") << address;
  }

  World world([](Program&) {});
  for (const char* address : {"10.0.0.1", "::ffff:10.0.0.1", "10.0.0.2", "127.0.0.1"})
    world.AddClient(address, address);
  world.Run(1s);
  const Program::Use use(world.server());
  const auto& connections = Network::Current().connections();
  ASSERT_EQ(connections.size(), 4u);
  const auto* ali = connections[0].get();
  EXPECT_TRUE(ConnectionIp::SameIp(7, ali, 8, connections[1].get()));
  EXPECT_FALSE(ConnectionIp::SameIp(7, ali, 7, connections[1].get())) << "one account is no pair";
  EXPECT_FALSE(ConnectionIp::SameIp(7, ali, 8, connections[2].get()));
  EXPECT_FALSE(ConnectionIp::SameIp(7, connections[3].get(), 8, connections[3].get()))
      << "this machine is no address";
  ConnectionIp::Remember(7, ali);
  EXPECT_TRUE(ConnectionIp::SameIp(7, nullptr, 8, connections[1].get()));
}

TEST(ConnectionIp, TagsStayTheSameWhileTheirSaltDoes) {
  const TemporaryFolder folder;
  const auto tag = [&](const char* address) {
    const ServerProgram server(folder.path());
    return ConnectionIp::Tag(address).value_or("none");
  };
  const std::string first = tag("10.0.0.1");
  EXPECT_EQ(first.size(), 10u);
  EXPECT_EQ(tag("10.0.0.1"), first);
  EXPECT_NE(tag("10.0.0.2"), first);
  WriteFile(folder.path() / "ip_tag_salt.txt", " ");
  EXPECT_NE(tag("10.0.0.1"), first);
}

TEST(GameDay, BeginsAtTheDailyRestart) {
  ServerProgram server{Path()};
  const auto date = [](const char* moment) {
    return GameCalendar::DateAt(*ParseTime(moment, "yyyy-MM-dd HH:mm:ss"));
  };
  EXPECT_EQ(GameCalendar::DayKey(date("2025-03-03 09:00:00")), "2025-03-03");
  EXPECT_EQ(GameCalendar::DayKey(date("2025-03-04 08:59:59")), "2025-03-03");
  Scene::Current().Build("Restart", [](Object& restart) {
    restart.Add<NetworkIdentity>();
    auto& manager = restart.Add<ServerRestartManager>();
    manager.restartHourUtc = 4;
    manager.restartMinuteUtc = 30;
  });
  EXPECT_EQ(GameCalendar::DayKey(date("2025-01-01 04:30:00")), "2025-01-01");
  EXPECT_EQ(GameCalendar::MonthKey(date("2025-01-01 04:29:59")), "2024-12");
}
