#include "Harbour.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Scene.h"
#include "game/economy/AuctionManager.h"

namespace {

struct AuctionTest : Harbour {
  static constexpr int32_t kVeli = 6;
  Program *ali, *veli;

  AuctionTest() : Harbour(FillAuction) {
    ali = &world.Arrive(kAli);
    veli = &world.Arrive(kVeli, "Veli");
    world.Run(3s);
    In(world.server(), [&] {
      for (const int32_t account : {kAli, kVeli}) WalletOf(account).ServerAddGold(10'000);
    });
  }
  static void FillAuction(Catalogues& content) {
    content.auction.Add({.itemId = "cannon_60", .itemType = AuctionItemType::Cannon, .amount = 2});
    content.auction.Add({.itemId = "patch", .itemType = AuctionItemType::Item, .amount = 5});
    content.auction.Add({.itemId = "bone", .itemType = AuctionItemType::Harpoon});
  }
  PlayerWalletOnline& WalletOf(int32_t account) {
    return *world.ShipOf(account)->object().Get<PlayerWalletOnline>();
  }
  void Bid(Program& captain, int64_t amount, const std::string& id = "cannon_60") {
    In(captain, [&] {
      auto& auction = *captain.scene.First<AuctionManager>();
      auction.ToServer<&AuctionManager::CmdPlaceBid>(id, amount, auction.auctionEndUnix);
    });
    world.Run(1s);
  }
  void LetTheHourEnd() {
    In(world.server(), [] { Clock::Current().SetUtc(Clock::Current().UtcNow() + 1h); });
    world.Run(6s);
  }
};

}  // namespace

TEST_F(AuctionTest, TheHighestBidHasIt) {
  for (const int64_t bad : {int64_t{1000}, int64_t{0}, int64_t{-1}, INT64_MIN, INT64_MAX, int64_t{10'001}})
    Bid(*ali, bad);
  Bid(*ali, 1001, "unicorn");
  EXPECT_EQ(WalletOf(kAli).gold, 10'000);
  Bid(*ali, 1001);
  Bid(*veli, 1001);
  Bid(*veli, 2000);
  Bid(*veli, 3000);
  EXPECT_EQ(WalletOf(kAli).gold, 8999) << "outbid gold is gone";
  EXPECT_EQ(WalletOf(kVeli).gold, 7000) << "a raise costs the difference";
  const auto bidLate = [&, end = ali->scene.First<AuctionManager>()->auctionEndUnix.Get()] {
    In(world.server(), [&] {
      auto& auction = *Scene::Current().First<AuctionManager>();
      auction.CmdPlaceBid("cannon_60", 4000, end, {world.ShipOf(kAli)->connection()});
    });
    return WalletOf(kAli).gold.Get();
  };
  In(world.server(), [] { Clock::Current().SetUtc(Clock::Current().UtcNow() + 1h); });
  EXPECT_EQ(bidLate(), 8999) << "though nobody has the prize yet";
  world.Run(6s);
  EXPECT_EQ(bidLate(), 8999) << "it was on its way when the next auction began";
  EXPECT_EQ(world.ShipOf(kVeli)->object().Get<PlayerCannonInventoryOnline>()->OwnedOf("cannon_60"), 2);
  EXPECT_EQ(ali->scene.First<AuctionManager>()->slots[0].lastWinnerName, "Veli");
  EXPECT_EQ(world.server().scene.First<AuctionManager>()->BidToBeat("cannon_60"), 1000);
  LetTheHourEnd();
  EXPECT_EQ(world.ShipOf(kVeli)->object().Get<PlayerCannonInventoryOnline>()->OwnedOf("cannon_60"), 2);
}

// A captain may bid for all goods in the hour's last second.
TEST_F(AuctionTest, TakesAllBidsThatArriveTogether) {
  In(*ali, [] {
    auto& auction = *Scene::Current().First<AuctionManager>();
    for (const char* id : {"cannon_60", "patch", "bone"})
      auction.ToServer<&AuctionManager::CmdPlaceBid>(id, 2000, auction.auctionEndUnix);
  });
  world.Run(1s);
  for (const AuctionManager::AuctionSlot& slot : ali->scene.First<AuctionManager>()->slots)
    EXPECT_EQ(slot.bidderAccountId, kAli) << slot.itemId;
}

TEST_F(AuctionTest, TellsNobodyHowMuchWasBid) {
  std::string told;
  In(*veli, [&] {
    Network::Current().OnMessageFromServer<ServerNotice>(
        [&](const ServerNotice& notice) { told = notice.text; });
  });
  In(world.server(), [&] { EXPECT_TRUE(WalletOf(kVeli).ServerSpendGold(9000)); });
  Bid(*ali, 5000);
  EXPECT_EQ(veli->scene.First<AuctionManager>()->slots[0].bids, 1);
  for (const int64_t guess : {4000, 5000, 6000}) {
    told.clear();
    Bid(*veli, guess);
    EXPECT_EQ(told, "Yetersiz altın!") << "whoever cannot pay learns nothing from " << guess;
  }
  Bid(*ali, 9999);
  EXPECT_EQ(WalletOf(kAli).gold, 1) << "who leads pays the difference, also with less than the whole bid";
}

TEST_F(AuctionTest, EndsWithTheHourThatItIs) {
  const auto setClock = [&](std::chrono::hours by) {
    In(world.server(), [by] { Clock::Current().SetUtc(Clock::Current().UtcNow() + by); });
    world.Run(6s);
  };
  setClock(365 * 24h);
  Bid(*ali, 5000);
  setClock(-365 * 24h);
  const auto* auction = ali->scene.First<AuctionManager>();
  EXPECT_LE(auction->auctionEndUnix - ToUnixSeconds(world.server().clock.UtcNow()), 3600);
  EXPECT_EQ(auction->slots[0].bidderAccountId, kAli) << "with its bids";
  LetTheHourEnd();
  EXPECT_EQ(world.ShipOf(kAli)->object().Get<PlayerCannonInventoryOnline>()->OwnedOf("cannon_60"), 2);
}

TEST_F(AuctionTest, AClockThatIsPutBackBySecondsCutsNoneShort) {
  const auto setClock = [&](std::chrono::seconds behindTheHour) {
    In(world.server(), [behindTheHour] {
      const auto hour = std::chrono::round<std::chrono::hours>(Clock::Current().UtcNow());
      Clock::Current().SetUtc(hour + behindTheHour);
    });
    world.Run(6s);
  };
  setClock(1s);
  Bid(*ali, 5000);
  setClock(-10s);
  setClock(1s);
  EXPECT_EQ(ali->scene.First<AuctionManager>()->slots[0].bidderAccountId, kAli);
}

TEST_F(AuctionTest, AWinnerAshoreHasItWhenHeComesBack) {
  Bid(*ali, 5000);
  world.Drop(*ali);
  world.frameStep = 0.25;
  world.Run(700s);  // his ship has left the sea
  const Path file = In(world.server(), [] {
    EXPECT_TRUE(PlayerSaveUtility::FlushAllAndWait(5s));
    return PlayerSaveUtility::FilePath(kAli);
  });
  const std::string text = *ReadFile(file);
  std::filesystem::remove(file.string() + ".bak");
  WriteFile(file, "damaged");
  LetTheHourEnd();
  WriteFile(file, text);
  world.Run(60s);

  Program& again = world.SignIn(kAli);
  std::string told;
  In(again, [&] {
    Network::Current().OnMessageFromServer<ServerNotice>(
        [&](const ServerNotice& notice) { told = notice.text; });
  });
  world.Run(20s);
  EXPECT_EQ(Of<PlayerCannonInventoryOnline>().OwnedOf("cannon_60"), 2);
  EXPECT_EQ(told, "Çevrimdışıyken kazandığın açık artırma ödülleri hesabına eklendi!");
}

TEST_F(AuctionTest, BidsAndPrizesOutliveARestart) {
  In(world.server(), [&] { Of<PlayerItemInventoryOnline>().ServerAddItem("patch", 100'000); });
  Bid(*ali, 5000);
  Bid(*ali, 2000, "patch");
  world.Drop(*ali);
  world.Drop(*veli);
  world.StopServer();
  world.StartServer();
  world.Run(1s);  // the sea is there
  LetTheHourEnd();
  world.Arrive(kAli);
  world.Run(3s);
  EXPECT_EQ(WalletOf(kAli).gold, 3000);
  EXPECT_EQ(Of<PlayerCannonInventoryOnline>().OwnedOf("cannon_60"), 2);
  EXPECT_EQ(In(world.server(), [] { return PlayerSaveUtility::LoadString(kAli, "PendingAuctionRewards"); }),
            "3:patch:5")
      << "no room yet";
}
