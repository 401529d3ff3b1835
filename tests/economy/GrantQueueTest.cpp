#include "Harbour.h"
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
};

}  // namespace

TEST_F(GrantQueueTest, DeliversOnceAshoreAndAtSea) {
  const Path ashore = Put("CoinQueue/5__coins_500__a.coin");
  world.Run(6s);
  EXPECT_EQ(Saved("Wallet_Coin"), 500);
  const std::vector<Path> atSea = {Put("CoinQueue/5__coins_500__b.coin"), Put("PremiumQueue/5_30_c.grant"),
                                   Put("StarterPackQueue/5__starter_pack_1__d.pack"),
                                   Put("StarterPackQueue/5__starter_pack_1__e.pack")};  // he has it already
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
  for (int purchase = 1; purchase <= 2; ++purchase) {
    const Path file = Put("CoinQueue/5__coins_500.coin");
    std::filesystem::last_write_time(file, std::filesystem::file_time_type(purchase * 1h));
    world.Run(6s);
    EXPECT_TRUE(world.server().files.FlushPendingWrites(10s));
    world.Run(6s);
    EXPECT_EQ(Saved("Wallet_Coin"), 500 * purchase);
    EXPECT_FALSE(std::filesystem::exists(file));
  }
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
}
