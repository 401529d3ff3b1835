#include <gmock/gmock.h>

#include "Harbour.h"
#include "base/Text.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Scene.h"
#include "game/store/PlayerPremiumOnline.h"

namespace {

struct GrantQueueTest : Harbour {
  GrantQueueTest()
      : Harbour([](Catalogues& content) {
          content.coinPackages.Add({.packId = "coins_500", .coinAmount = 500});
        }) {
    world.Run(1s);  // the sea is there
  }
  Path Put(const std::string& name) {
    const Path file = world.server().dataFolder / name;
    std::filesystem::create_directories(file.parent_path());
    WriteFile(file, "");
    return file;
  }
  int64_t Saved(const char* category) {
    return In(world.server(), [&] { return PlayerSaveUtility::LoadLong(kAli, category); });
  }
  // Looks at the queues, with a disk that keeps up.
  void Look(int times = 1) {
    for (int i = 0; i < times; ++i) {
      world.Run(6s);
      EXPECT_TRUE(world.server().files.FlushPendingWrites(10s));
    }
  }
  // "delivered CoinQueue/5__coins_500__a.coin", oldest first.
  std::vector<std::string> Record() {
    const std::string text = ReadFile(world.server().dataFolder / "deliveries.log").value_or("");
    std::vector<std::string> lines;
    for (const std::string_view line : Split(text, '\n'))
      if (!line.empty()) lines.push_back(ReplaceAll(line.substr(line.find('\t') + 1), "\t", " "));
    return lines;
  }
  std::vector<std::string> Alerts() {
    return In(world.server(), [] {
      std::vector<std::string> messages;
      for (const auto& each : ServerAuditLog::Current().Latest(99, {.minSeverity = 3}))
        messages.push_back(each.message);
      return messages;
    });
  }
};

}  // namespace

TEST_F(GrantQueueTest, DeliversOnceAshoreAndAtSea) {
  const Path ashore = Put("CoinQueue/5__coins_500__a.coin");
  world.Run(6s);
  EXPECT_EQ(Saved("Wallet_Coin"), 500);
  const std::vector<Path> atSea = {Put("CoinQueue/5__coins_500__b.coin"), Put("PremiumQueue/5_30_c.grant"),
                                   Put("StarterPackQueue/5__starter_pack_1__d.pack")};
  world.Arrive(kAli);
  world.Run(20s);
  EXPECT_EQ(Of<PlayerWalletOnline>().coin, 1000);
  EXPECT_EQ(Of<PlayerWalletOnline>().gold, 50);
  EXPECT_EQ(Of<PlayerPremiumOnline>().RemainingSeconds() / 86'400, 31);
  EXPECT_TRUE(world.server().files.FlushPendingWrites(10s));
  world.Run(6s);
  EXPECT_FALSE(std::filesystem::exists(ashore));
  for (const Path& file : atSea) EXPECT_FALSE(std::filesystem::exists(file)) << file;
  EXPECT_EQ(
      In(world.server(), [] { return ServerAuditLog::Current().Latest(9, {.kind = "purchase.delivered"}); })
          .size(),
      4)
      << "for operators who put a back-up back";

  const TemporaryFolder shop;
  In(world.server(), [&] { world.server().settings.Set("coinQueue", shop.path().string()); });
  WriteFile(shop.path() / "5__coins_500__e.coin", "");
  WriteFile(shop.path() / "5__coins_500__a.coin", "");  // as if it had not gone
  world.Run(20s);
  EXPECT_EQ(Of<PlayerWalletOnline>().coin, 1500);
}

// tools/restore leaves there what a back-up lacks, also what the website's own folder still has.
TEST_F(GrantQueueTest, LooksIntoTheDataFolderWhereverTheWebsiteWrites) {
  const TemporaryFolder shop;
  const auto choose = [&](const Path& folder) {
    In(world.server(), [&] { world.server().settings.Set("coinQueue", folder.string()); });
  };
  choose(shop.path());
  const Path both = Put("CoinQueue/5__coins_500__a.coin"), only = Put("CoinQueue/5__coins_500__b.coin");
  WriteFile(shop.path() / both.filename(), "");
  Look(3);
  EXPECT_EQ(Saved("Wallet_Coin"), 1000);
  for (const Path& file : {both, only, shop.path() / both.filename()})
    EXPECT_FALSE(std::filesystem::exists(file)) << file;

  WriteFile(shop.path() / "file", "");
  choose(shop.path() / "file");  // is no folder
  Put("CoinQueue/5__coins_500__c.coin");
  Look(2);
  EXPECT_EQ(Saved("Wallet_Coin"), 1500);
  EXPECT_THAT(Alerts(), testing::ElementsAre(testing::HasSubstr((shop.path() / "file").string())));

  std::filesystem::create_directory_symlink(world.server().dataFolder / "CoinQueue", shop.path() / "link");
  choose(shop.path() / "link");
  Put("CoinQueue/5__unicorn__d.coin");
  Look(2);
  EXPECT_EQ(Alerts().size(), 2) << "one folder, one file that is set aside";
}

TEST_F(GrantQueueTest, KeepsAFileUntilTheAccountIsOnTheDisk) {
  auto slowDisk = std::make_unique<AtomicFileUtility::Together>(world.server().files);
  const Path file = Put("CoinQueue/5__coins_500__a.coin");
  world.Run(20s);
  EXPECT_EQ(Saved("Wallet_Coin"), 500);
  EXPECT_TRUE(std::filesystem::exists(file)) << "a server that dies now gives it at its next start";
  slowDisk.reset();
  Look(2);
  EXPECT_FALSE(std::filesystem::exists(file));
}

// More than the account remembers.
TEST_F(GrantQueueTest, DeliversHundredsOfFilesOnceEach) {
  constexpr int kFiles = 250;
  for (int i = 0; i < kFiles; ++i) Put("CoinQueue/5__coins_500__" + std::to_string(i) + ".coin");
  for (int round = 0; round < 12; ++round) {
    world.Run(6s);
    EXPECT_TRUE(world.server().files.FlushPendingWrites(10s));
  }
  EXPECT_EQ(Saved("Wallet_Coin"), 500 * kFiles);
  EXPECT_TRUE(std::filesystem::is_empty(world.server().dataFolder / "CoinQueue"));
}

TEST_F(GrantQueueTest, DeliversTheNextPurchaseOfTheSameName) {
  In(world.server(), [] {
    OrderedMap<std::string, int32_t> before;
    before.Set("5__coins_500.coin 3600123", 1);  // as earlier versions remembered it
    PlayerSaveUtility::SaveIntDictionary(kAli, "ArrivedGrants", before);
  });
  const auto put = [&](std::chrono::milliseconds time) {
    const Path file = Put("CoinQueue/5__coins_500.coin");
    std::filesystem::last_write_time(file, std::chrono::file_clock::from_sys(UtcTime(time)));
    return file;
  };
  for (int purchase = 1; purchase <= 3; ++purchase) {
    const Path file = put(purchase * 1h + 123ms);
    Look(2);
    EXPECT_EQ(Saved("Wallet_Coin"), 500 * (purchase - 1));
    EXPECT_FALSE(std::filesystem::exists(file));
  }
  // A back-up brings it back under both its names, and in whole seconds.
  Put("CoinQueue/5__coins_500__14400.coin");
  put(4h);
  Look(2);
  EXPECT_EQ(Saved("Wallet_Coin"), 1500);
  EXPECT_EQ(Record().at(2), "delivered CoinQueue/5__coins_500__10800.coin");
}

TEST_F(GrantQueueTest, SetsASecondPackForOnceAside) {
  Put("StarterPackQueue/5__starter_pack_1__a.pack");
  Look(2);
  const Path second = Put("StarterPackQueue/5__starter_pack_1__b.pack");
  Look(2);
  const Path aside = second.string() + ".error";
  ASSERT_TRUE(std::filesystem::exists(aside));
  EXPECT_THAT(Alerts(), testing::ElementsAre(testing::HasSubstr("iki kez ödeyip")));
  In(world.server(), [] { Content().starterPacks.Find("starter_pack_1")->oneTimeOnly = false; });
  std::filesystem::rename(aside, second);  // the operator tries it again
  Look(2);
  EXPECT_EQ(Saved("Wallet_Gold"), 100);
  EXPECT_THAT(Record(), testing::ElementsAre("delivered StarterPackQueue/5__starter_pack_1__a.pack",
                                             "aside StarterPackQueue/5__starter_pack_1__b.pack",
                                             "delivered StarterPackQueue/5__starter_pack_1__b.pack"));
}

TEST_F(GrantQueueTest, APackThatTheOperatorHasMisspeltWaitsUntilItIsMended) {
  const Path file = Put("StarterPackQueue/5__starter_pack_1__a.pack");
  for (const std::string fault : {R"("gold": 70, "extras": [{"kind": "cannon", "id": "canon_30"}])",
                                  R"("gold": 70, "skinId": 999)", R"("oneTimeOnly": false)"}) {
    KeepMarketFile(R"({"items": [{"market": "normal", "id": "powder", "price": 70}],
              "packs": [{"id": "starter_pack_1", )" +
                   fault + "}]}");
    Look(2);
    EXPECT_TRUE(std::filesystem::exists(file)) << fault;
    EXPECT_THAT(Alerts().front(), testing::HasSubstr("'starter_pack_1' paketi verilemez"));
    In(world.server(), [] {
      EXPECT_EQ(Content().market.Find("powder")->price, 70) << "the rest of the file counts";
      EXPECT_TRUE(Content().market.Find("starter_pack_1")->outOfStock);
    });
  }
  EXPECT_EQ(Saved("Wallet_Gold"), 0);
  KeepMarketFile(R"({"packs": [{"id": "starter_pack_1", "gold": 70}]})");
  Look(2);
  EXPECT_EQ(Saved("Wallet_Gold"), 70);
  EXPECT_FALSE(std::filesystem::exists(file));
  In(world.server(), [] { EXPECT_FALSE(Content().market.Find("starter_pack_1")->outOfStock); });
}

TEST_F(GrantQueueTest, NamesWhatKeepsADeliveryFromTheDisk) {
  const Path record = world.server().dataFolder / "deliveries.log";
  std::filesystem::create_symlink("/dev/full", record);
  const Path file = Put("CoinQueue/5__coins_500__a.coin");
  Look(2);
  ASSERT_EQ(Alerts().size(), 1);
  EXPECT_THAT(Alerts()[0], testing::EndsWith("No space left on device. Diskte yer aç."));
  std::filesystem::remove(record);
  Look();
  EXPECT_FALSE(std::filesystem::exists(file));
  EXPECT_EQ(Saved("Wallet_Coin"), 500);
}

TEST_F(GrantQueueTest, SetsBadFilesAside) {
  for (const std::string name :
       {"CoinQueue/5_coins_500_a.coin", "CoinQueue/0__coins_500__a.coin", "CoinQueue/5__COINS_500__a.coin",
        "PremiumQueue/5_0_a.grant", "PremiumQueue/5_-3_a.grant", "StarterPackQueue/5__unicorn__a.pack"}) {
    const Path file = Put(name);
    world.Run(6s);
    EXPECT_TRUE(std::filesystem::exists(file.string() + ".error")) << name;
  }
  EXPECT_EQ(Saved("Wallet_Coin"), 0);
  EXPECT_EQ(Saved("PremiumExpire"), 0);
  EXPECT_EQ(Alerts().size(), 6);

  // Two purchases of one name are two files to give back or to mend.
  for (const auto time : {1h, 2h})
    for (const std::string name : {"CoinQueue/5__COINS.coin", "CoinQueue/COINS.coin"}) {
      std::filesystem::last_write_time(Put(name), std::chrono::file_clock::from_sys(UtcTime(time)));
      Look();
    }
  for (const std::string name : {"5__COINS", "5__COINS__7200", "COINS", "COINS__7200"})
    EXPECT_TRUE(std::filesystem::exists(world.server().dataFolder / "CoinQueue" / (name + ".coin.error")))
        << name;
  EXPECT_THAT(Alerts(), testing::Contains(testing::HasSubstr("5__COINS__7200.coin"))) << "the one to look at";
}

TEST_F(GrantQueueTest, SetsALongNameAsideUnderAShorterOne) {
  const auto name = [](size_t length) {
    return "CoinQueue/5__unicorn__" + std::string(length, 'a') + "b.coin";
  };
  Put(name(237));  // 255 letters in all
  const Path file = Put("CoinQueue/5__coins_500__a.coin");
  Look(2);
  EXPECT_FALSE(std::filesystem::exists(file)) << "it holds up nobody";
  EXPECT_TRUE(std::filesystem::exists(world.server().dataFolder / (name(231) + ".error")));
  EXPECT_EQ(Alerts().size(), 1);
}
