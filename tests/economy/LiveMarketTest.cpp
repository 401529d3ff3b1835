#include <gmock/gmock.h>

#include "Harbour.h"
#include "common/operators/LiveConfig.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Scene.h"

namespace {

struct LiveMarketTest : Harbour {
  LiveMarketTest() { world.Run(1s); }  // the sea is there
  int64_t PriceAt(Program& program) {
    return In(program, [] { return Content().market.Find("powder")->price; });
  }
};

}  // namespace

TEST_F(LiveMarketTest, ChangesPricesForAllWhileTheServerRuns) {
  std::vector<std::string> told;
  const LogListener listener([&](LogLevel, std::string_view line) {
    if (line.starts_with("[LiveMarket]")) told.emplace_back(line);
  });
  KeepMarketFile(
      R"({"version": 3, "items": [{"market": "normal", "id": "powder", "price": 70}, {"market": "vip", "id": "unicorn"}]})");
  EXPECT_THAT(told, testing::ElementsAre("[LiveMarket] Katalog sürüm 3 uygulandı (1 kayıt).",
                                         "[LiveMarket] 'unicorn' diye bir ürün yok: bu kayıt sayılmıyor."));
  Program& client = world.SignIn(kAli);
  ASSERT_TRUE(world.RunUntil([&] { return PriceAt(client) == 70; })) << "who comes later hears of it too";
  world.Run(3s);
  In(world.server(), [&] { Of<PlayerWalletOnline>().ServerAddGold(1000); });
  EXPECT_EQ(Buy(client, "powder", 1, Market::Normal, 100), 0) << "the price that was seen has changed";
  EXPECT_EQ(Buy(client, "powder", 1, Market::Normal, 70), 70);

  KeepMarketFile(R"({"packs": [{"id": "starter_pack_1", "gold": 900, "pearlReward": 5}]})");
  EXPECT_THAT(told, testing::Contains(testing::HasSubstr("\"pearlReward\"")));
  EXPECT_EQ(PriceAt(client), 100) << "what the file no longer names is as the designers made it";
  In(world.server(), [] { EXPECT_EQ(Content().starterPacks.Find("starter_pack_1")->goldReward, 900); });

  KeepMarketFile(R"({"items": [{"market": "normal", "id": "powder", "price": 60}]})");
  EXPECT_EQ(PriceAt(client), 60);
  In(client, [] { Network::Current().Stop(); });
  In(world.server(), [] { std::filesystem::remove(LiveConfig::Dir() / "market.json"); });
  world.Run(4s);
  In(world.server(), [] { EXPECT_EQ(Content().starterPacks.Find("starter_pack_1")->goldReward, 50); });
  In(client, [&] { Network::Current().StartClient(world.network.Connect()); });
  EXPECT_TRUE(world.RunUntil([&] { return PriceAt(client) == 100; })) << "who was away hears of it too";
}

TEST_F(LiveMarketTest, AFaultyFileChangesNothing) {
  KeepMarketFile(R"({"items": [{"market": "normal", "id": "powder", "price": 70}]})");
  const std::pair<std::string, std::string> faults[] = {
      {R"({"items": [)", "market.json uygulanmadı"},
      {R"({"items": [{"market": "normal", "id": "powder", "price": 1000000000001}]})", "fiyat çok büyük."},
      {R"({"items": [{"market": "flea", "id": "powder"}]})", "bilinmeyen market 'flea'."},
      {R"({"items": [{"market": "normal", "id": "powder", "currency": "shells"}]})",
       "bilinmeyen para birimi."},
      {R"({"items": [{"market": "normal", "price": 5}]})", "Kimliksiz ürün kaydı."},
      {R"({"packs": [{"id": "starter_pack_1", "extras": [{"kind": "horse"}]}]})", "ödül türü."}};
  size_t told = 0;
  for (const auto& [text, fault] : faults) {
    KeepMarketFile(text);
    world.Run(10s);
    EXPECT_EQ(PriceAt(world.server()), 70);
    const auto lines = In(
        world.server(), [] { return ServerAuditLog::Current().Latest(100, {.kind = "market.live_error"}); });
    ASSERT_EQ(lines.size(), ++told) << "once for each file";
    EXPECT_NE(lines.front().message.find(fault), std::string::npos) << lines.front().message;
  }
  const LogRecorder said;
  KeepMarketFile("");
  EXPECT_EQ(PriceAt(world.server()), 100) << "an empty one is none";
  EXPECT_FALSE(said.Has("Yanlış yazılmış"));
  const Path file = In(world.server(), [] { return LiveConfig::Dir() / "market.json"; });
  const Path folder = file.parent_path(), aside = folder.string() + "-aside";
  KeepMarketFile(R"({"items": [{"market": "normal", "id": "powder", "price": 60}]})");
  std::filesystem::rename(folder, aside);
  std::filesystem::create_directory_symlink(folder, folder);  // nobody can enter it
  world.Run(10s);
  EXPECT_EQ(PriceAt(world.server()), 60);
  ++told;
  std::filesystem::remove(folder);
  std::filesystem::rename(aside, folder);
  const LogRecorder log;
  world.Run(4s);
  EXPECT_TRUE(log.Has("market.json: hata giderildi"));
  std::filesystem::remove(file);
  world.Run(4s);
  std::filesystem::create_directory(file);  // reading it fails
  world.Run(20s);
  EXPECT_EQ(
      In(world.server(), [] { return ServerAuditLog::Current().Latest(100, {.kind = "market.live_error"}); })
          .size(),
      told + 1);
}

TEST_F(LiveMarketTest, TheLastGoodFileCountsAfterAStartToo) {
  const auto restart = [&] {
    world.StopServer();
    world.StartServer();
    world.Run(1s);
  };
  KeepMarketFile(R"({"items": [{"market": "normal", "id": "powder", "price": 70}]})");
  KeepMarketFile(R"({"items": [)");
  for (int start = 0; start < 2; ++start) {
    restart();
    EXPECT_EQ(PriceAt(world.server()), 70);
    EXPECT_EQ(
        In(world.server(), [] { return ServerAuditLog::Current().Latest(9, {.minSeverity = 3}); }).size(), 1);
  }
  const Path file = world.folder.path() / "server/live/market.json";
  std::filesystem::remove(file);
  std::filesystem::create_directory(file);  // it cannot even be read
  restart();
  EXPECT_EQ(PriceAt(world.server()), 70);
  std::filesystem::remove(file);
  world.Run(4s);
  EXPECT_EQ(PriceAt(world.server()), 100);
  KeepMarketFile(R"({"items": [)");
  restart();
  EXPECT_EQ(PriceAt(world.server()), 100) << "with the file went its copy";
}
