#include "Harbour.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/Delivery.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "game/store/PlayerPremiumOnline.h"

namespace {

struct DeliveryTest : Harbour {
  DeliveryResult Give(std::vector<Goods> goods, int32_t account = kAli) {
    return In(world.server(), [&] { return Delivery::Give(account, goods); });
  }
  void ExpectOneOfEach(int times) {
    EXPECT_EQ(Of<PlayerWalletOnline>().coin, 500 * times);
    EXPECT_EQ(Of<PlayerWalletOnline>().mojo, 3 * times);
    EXPECT_EQ(Of<PlayerItemInventoryOnline>().GetItemAmount("powder"), 12 * times);
    EXPECT_EQ(Of<PlayerCannonInventoryOnline>().OwnedOf("cannon_60"), 2 * times);
    EXPECT_EQ(Of<PlayerPremiumOnline>().RemainingSeconds() / 86'400, 7 * times - 1);
    EXPECT_TRUE(Of<PlayerShipSkinOnline>().HasSpecialSkin(101));
  }
  const std::vector<Goods> gift = {{Goods::Coin, 500},          {Goods::Mojo, 3},
                                   {Goods::Item, 12, "powder"}, {Goods::Cannon, 2, "cannon_60"},
                                   {Goods::PremiumDays, 7},     {Goods::ShipSkin, 1, "101"}};
};

}  // namespace

TEST_F(DeliveryTest, ReachesACaptainWhereverHeIs) {
  In(world.server(), [] {
    Content().skins.Add({.skinId = 102, .skinCategory = ShipSkinCategory::Special});
    std::filesystem::create_directories(Program::Current().dataFolder);
    WriteFile(Program::Current().dataFolder / "specialskins_5.dat", "102");  // of an earlier version
  });
  EXPECT_EQ(Give(gift), DeliveryResult::Given) << "before the first voyage";
  Program& client = world.SignIn(kAli);
  ASSERT_TRUE(world.RunUntil([&] { return world.ShipOf(kAli) != nullptr; }));
  EXPECT_EQ(Give(gift), DeliveryResult::Given) << "while the account loads";
  world.Run(3s);
  ExpectOneOfEach(2);
  EXPECT_EQ(Give(gift), DeliveryResult::Given) << "at sea";
  world.Drop(client);
  world.Run(1s);
  EXPECT_EQ(Give(gift), DeliveryResult::Given) << "on a ship that waits for its captain";
  world.Run(700s);
  ASSERT_FALSE(world.ShipOf(kAli));
  EXPECT_EQ(Give(gift), DeliveryResult::Given) << "ashore";
  world.Arrive(kAli);
  world.Run(2s);
  ExpectOneOfEach(5);
  EXPECT_TRUE(Of<PlayerShipSkinOnline>().HasSpecialSkin(102));
  const auto lines =
      In(world.server(), [] { return ServerAuditLog::Current().Latest(500, {.unit = "coin"}); });
  EXPECT_EQ(lines.size(), 5);
}

TEST_F(DeliveryTest, OfPremiumAshoreKeepsTheRepairmanAsLong) {
  const auto daysLeft = [&] {
    return Of<PlayerTimedBuffOnline>().GetRepairmanJohnRemainingSeconds() / 86'400;
  };
  const auto saveEnd = [&](const char* category, int days) {
    In(world.server(), [&] {
      PlayerSaveUtility::SaveLong(kAli, category, Clock::UnixNow() + int64_t{days} * 86'400 + 3600);
    });
  };
  saveEnd("Buff_RepairmanJohn", -5);
  Give({{Goods::PremiumDays, 1}});
  In(world.server(), [] {
    EXPECT_LT(PlayerSaveUtility::LoadLong(kAli, "Buff_RepairmanJohn"), Clock::UnixNow()) << "he had left";
  });
  saveEnd("Buff_RepairmanJohn", 5);
  Give({{Goods::PremiumDays, 29}});
  In(world.server(), [] { Clock::Current().SetUtc(Clock::Current().UtcNow() + std::chrono::days(10)); });
  Program& client = world.Arrive(kAli);
  world.Run(1s);
  EXPECT_EQ(daysLeft(), 19) << "he did not leave on the sixth day";

  world.Drop(client);
  world.Run(700s);
  saveEnd("Buff_RepairmanJohn", 5);  // as accounts have it that were ashore before
  world.Arrive(kAli);
  world.Run(1s);
  EXPECT_EQ(daysLeft(), 19);
}

TEST_F(DeliveryTest, GivesAllOrNothing) {
  struct Bad {
    Goods goods;
    DeliveryResult result;
  };
  const Bad bad[] = {{{Goods::Gold, 0}, DeliveryResult::Impossible},
                     {{Goods::Gold, -1}, DeliveryResult::Impossible},
                     {{Goods::Item, 1, "unicorn"}, DeliveryResult::Impossible},
                     {{Goods::Item, 1, ""}, DeliveryResult::Impossible},
                     {{Goods::ShipSkin, 1, "7"}, DeliveryResult::Impossible},
                     {{Goods::Item, 100'001, "patch"}, DeliveryResult::NoRoom},
                     {{Goods::Mojo, int64_t{1} << 31}, DeliveryResult::NoRoom},
                     {{Goods::Coin, INT64_MAX}, DeliveryResult::NoRoom},
                     {{Goods::Cannon, 100'000'001, "cannon_60"}, DeliveryResult::NoRoom}};
  EXPECT_EQ(Give({{Goods::Coin, 1}}), DeliveryResult::Given);
  for (const bool isAtSea : {false, true}) {
    if (isAtSea) world.Arrive(kAli);
    world.Run(2s);
    for (const Bad& each : bad)
      EXPECT_EQ(Give({{Goods::Gold, 5}, each.goods}), each.result) << each.goods.amount << each.goods.id;
  }
  EXPECT_EQ(Give({{Goods::Item, 60'000, "patch"}, {Goods::Item, 60'000, "patch"}}), DeliveryResult::NoRoom);
  EXPECT_EQ(Of<PlayerWalletOnline>().gold, 0);
  EXPECT_EQ(Give({{Goods::Gold, 5}}, 0), DeliveryResult::Impossible);
}

TEST_F(DeliveryTest, GivesOfLootWhatFits) {
  world.Arrive(kAli);
  const auto give = [&](const Goods& loot) {
    return In(world.server(), [&] { return Delivery::GiveWhatFits(world.ShipOf(kAli)->object(), loot); });
  };
  EXPECT_EQ(give({Goods::Item, 99'990, "patch"}), 99'990);
  EXPECT_EQ(give({Goods::Item, 15, "patch"}), 10);
  EXPECT_EQ(give({Goods::Item, 15, "patch"}), 0);
  EXPECT_EQ(give({Goods::Item, 1, "unicorn"}), std::nullopt);
}

TEST_F(DeliveryTest, WaitsForAnAccountThatCannotBeRead) {
  constexpr const char* kCutOff = "__VykSaveFormat\t2\nWallet_Coin\t900\n";
  In(world.server(), [] {
    std::filesystem::create_directories(PlayerSaveUtility::PlayersDirectory());
    WriteFile(PlayerSaveUtility::FilePath(kAli), kCutOff);
  });
  EXPECT_EQ(Give(gift), DeliveryResult::NotNow);
  EXPECT_EQ(In(world.server(), [] { return ReadFile(PlayerSaveUtility::FilePath(kAli)); }), kCutOff);
}

TEST_F(DeliveryTest, GivesAPackOnce) {
  const auto give = [&] {
    return In(world.server(), [] {
      return PlayerStarterPackOnline::ServerGive(kAli, *Content().starterPacks.Find("starter_pack_1"));
    });
  };
  EXPECT_EQ(give(), DeliveryResult::Given);
  EXPECT_EQ(give(), DeliveryResult::Impossible);
  world.Arrive(kAli);
  world.Run(2s);
  EXPECT_EQ(give(), DeliveryResult::Impossible);
  EXPECT_EQ(Of<PlayerWalletOnline>().gold, 50);
  EXPECT_EQ(Of<PlayerStarterPackOnline>().redeemedPackIds.Get(), std::vector<std::string>{"starter_pack_1"});
}
