#include "game/loadtest/Bot.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Text.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/LocalNetworkQa.h"
#include "game/accounts/ClientLoginData.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/loadtest/RealAccount.h"
#include "game/server/CorvaneNetworkManager.h"
#include "support/BotWorld.h"

TEST(Bot, SignsInOnlyWhereItMay) {
  const Words own = kLoadTest + Words{"-botTokenPrefix", "gizli-anahtar:"};
  const struct {
    Words server;
    const char *address, *token;
    int32_t account;  // 0: refused
  } cases[] = {
      {kLoadTest, "127.0.0.1", "quorbimk:7", 990'000'007},
      {kLoadTest, "127.0.0.1", "quorbimk:9999", 990'009'999},
      {{}, "127.0.0.1", "quorbimk:7", 0},
      {{"-loadtest-allow-release"}, "127.0.0.1", "quorbimk:7", 0},
      {kLoadTest, "10.0.0.1", "quorbimk:7", 0},
      {kLoadTest, "127.0.0.1", "gizli-anahtar:7", 0},
      {kLoadTest, "127.0.0.1", "quorbimk:0", 0},
      {kLoadTest, "127.0.0.1", "quorbimk:10000", 0},
      {kLoadTest, "127.0.0.1", "quorbimk:-990000000", 0},
      {kLoadTest, "127.0.0.1", "quorbimk:", 0},
      {own, "10.0.0.1", "gizli-anahtar:7", 990'000'007},
      {own, "127.0.0.1", "quorbimk:7", 0},
      {own, "10.0.0.1", "7", 0},
  };
  for (const auto& [words, address, token, account] : cases) {
    BotWorld world(words);
    Program& client = world.AddProgram("client");
    In(client, [&, where = address] {
      *ClientLoginData::Instance = {"Bot", 990'000'007, token};
      Network::Current().StartClient(world.network.Connect(where));
    });
    world.Run(3s);
    const auto ships = In(world.server(), [&] { return world.server().scene.All<PlayerIdentityOnline>(); });
    ASSERT_EQ(ships.size(), account ? 1u : 0u) << token << " from " << address;
    if (account) {
      EXPECT_EQ(ships[0]->playerId, account);
    }
    EXPECT_TRUE(world.website.requests.empty());
  }
}

TEST(RealAccount, StandsInALineOfItsOwn) {
  const char* file =
      "\n  ali   gizli 1 \nyalniz\n"
      "E-posta: x@y | SIFRE: p|q | kullanici adi: Veli Reis | Sifre: z\nayse\tkedi\r\n";
  const auto find = [file](int32_t number) {
    const auto account = RealAccount::Find(file, number);
    return account ? account->name + "/" + account->password : "none";
  };
  EXPECT_EQ(find(1), "ali/1");
  EXPECT_EQ(find(2), "Veli Reis/p");
  EXPECT_EQ(find(3), "ayse/kedi");
  EXPECT_EQ(find(4), "none");
}

TEST(Bot, SignsInWithAnAccountOfTheWebsite) {
  BotWorld world;
  const Path file = world.folder.path() / "accounts.txt";
  WriteFile(file, "ali sifre1\nveli sifre2\n");
  world.website.answer = [usual = world.website.answer](const HttpRequest& request) {
    if (!request.address.ends_with("/api/login")) return usual(request);
    if (request.body.find("sifre2") == std::string::npos) return HttpAnswer{401, R"({"error":"no"})", {}};
    return HttpAnswer{
        200, R"({"user":{"id":6,"username":"Veli"}})", {{"Set-Cookie", "session=" + TokenOf(6)}}};
  };
  Program& refused = world.AddBot(1, {"-botcreds", file});
  world.AddBot(2, {"-botcreds", file});
  ASSERT_TRUE(world.RunUntil([&] { return world.ShipOf(6) != nullptr; }));
  EXPECT_EQ(world.ShipOf(6)->playerName.Get(), "Veli");
  EXPECT_TRUE(refused.IsQuitting());
}

TEST(Bot, SailsAndIsMissedLikeAnyCaptain) {
  BotWorld world;
  Program& bot = world.AddBot(7, {"-botfps", "10"});
  constexpr int32_t kAccount = 990'000'007;
  ASSERT_TRUE(world.RunUntil([&] { return world.ShipOf(kAccount) != nullptr; }));
  EXPECT_EQ(bot.frameRateLimit, 10);
  EXPECT_EQ(world.ShipOf(kAccount)->playerName.Get(), "Bot7");
  const auto place = [&] { return world.ShipOf(kAccount)->object().Get<ShipMovement>()->basePos.Get(); };
  const Vec2 start = place();
  world.Run(20s);
  EXPECT_NE(place(), start);

  world.Drop(bot);  // killed: it says nothing more
  world.Run(599s);
  EXPECT_TRUE(world.ShipOf(kAccount)) << "kept as for any lost player";
  world.Run(20s);
  EXPECT_FALSE(world.ShipOf(kAccount));
  EXPECT_EQ(In(world.server(), [] { return CorvaneNetworkManager::OnlineAccountCount(); }), 0);
}

TEST(Bot, ComesBackToARestartedServer) {
  BotWorld world;
  world.AddBot(7);
  world.AddBot(8, {"-castleui"});  // looks at its wallet, which is gone meanwhile
  ASSERT_TRUE(world.RunUntil([&] { return world.ShipOf(990'000'007) != nullptr; }));
  world.Run(20s);
  world.StopServer();
  world.Run(10s);
  world.StartServer();
  EXPECT_TRUE(world.RunUntil([&] { return world.ShipOf(990'000'007) != nullptr; }));
}

TEST(LoadTestServer, WritesARowASecond) {
  BotWorld world;
  world.AddBot(7);
  world.SignIn(42);
  world.Run(10s);
  const auto goldOf = [&](int32_t account) {
    return world.ShipOf(account)->object().Get<PlayerWalletOnline>()->gold.Get();
  };
  EXPECT_EQ(goldOf(42), 20'000) << "the first day's bonus";
  EXPECT_EQ(goldOf(990'000'007), 2'020'000);
  world.StopServer();
  const auto files = ListFiles(world.folder.path() / "server" / "loadtest", ".csv");
  ASSERT_EQ(files.size(), 1u);
  const std::string text = ReadFile(files[0]).value();
  const auto lines = Split(text, '\n');
  EXPECT_THAT(lines.size(), testing::AllOf(testing::Ge(11u), testing::Le(13u)));
  const auto header = Split(lines[0], ','), row = Split(lines[9], ',');
  ASSERT_EQ(header.size(), row.size());
  EXPECT_EQ(row[1], "1") << "player";
  EXPECT_EQ(row[2], "1") << "bot";
  EXPECT_NE(row[12], "0") << header[12];
}

TEST(LocalNetworkQa, TakesOnlyNamesThatStayInItsFolder) {
  const auto isAccepted = [](const Words& words) {
    Program program({.commandLine = words});
    try {
      const Path run = LocalNetworkQa::RunDirectory();
      return run.parent_path().filename() == "Corvane-NetworkQA" && run.filename() == words[1];
    } catch (const std::runtime_error&) {
      return false;
    }
  };
  EXPECT_TRUE(isAccepted({"-crvQaRun", "gece-Ş2"}));
  EXPECT_TRUE(isAccepted({"-crvQaRun", std::string(64, 'a')}));
  for (const std::string& name :
       {std::string(), std::string(65, 'a'), std::string("a_b"), std::string(".."), std::string("a/b")}) {
    EXPECT_FALSE(isAccepted({"-crvQaRun", name})) << name;
  }
  EXPECT_FALSE(isAccepted({"-crvqarun", "a"}));
  EXPECT_FALSE(isAccepted({"-crvQaRun"}));
}
