// Coins that are paid with money move exactly once. Captains buy them in the game and on the website, have
// their money back, and lose it again, while the stores' answers are lost, broken or doubled, the disk takes
// nothing for a while, and the server is killed at any moment.
#include "Killed.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "economy/CoinShop.h"
#include "economy/Harbour.h"
#include "game/store/TebexStore.h"
#include "game/website/SiteAdminLink.h"

namespace {

constexpr int kDays = 60;
constexpr int64_t kFirstCoins = 1'000'000;  // no refund finds too little
constexpr int32_t kAtSea = 5, kAshore = 6;

struct Purchase {
  std::string txn;
  int32_t account = 0;
  int64_t coins = 0;
  int32_t step = 0;

  enum : int32_t { Open, Paid, Refunded, PaidAgain };
};
JSON_RECORD(Purchase, txn, account, coins, step)

// What goes on while no server runs.
struct Outside {
  WebStore::Books books;
  std::vector<Purchase> purchases;
  std::map<std::string, int64_t> gifts;  // coins by staff of the website, by account
};
JSON_RECORD(Outside, books, purchases, gifts)

class CoinStoreDay : public Harbour {
 public:
  CoinStoreDay(const Path& folder, int day)
      : Harbour(CaptainWorld::NothingElse, folder / "server"),
        file_(folder / "outside.json"),
        outside_(Read(file_)),
        shop_(outside_.books, static_cast<uint64_t>(day) + 1),
        dice_(static_cast<uint64_t>(day) + 1) {
    shop_.Open(world);
    // The store outlives the server, so whatever it has done is kept at once.
    world.website.answer = [this, answer = world.website.answer](const HttpRequest& request) {
      const HttpAnswer given = answer(request);
      Remember();
      return given;
    };
    world.server().settings.Set("checkoutDomain", "shop.test");
    world.frameStep = 0.05;
    OpenStore();
  }

  [[noreturn]] void PlayUntilKilled() {
    shop_.store.SetTrouble({.missing = 0.15f, .wrong = 0.15f, .doubled = 0.15f});
    for (int frames = dice_.Whole(1, 1500); frames > 0; --frames) {
      world.Run(50ms);
      HearOfBaskets();
      if (dice_.Chance(0.03f)) {
        DoSomething();
        Remember();
      }
      // Here time flies faster than any disk writes.
      if (dice_.Chance(0.1f)) std::this_thread::sleep_for(1ms);
    }
    std::this_thread::sleep_for(std::chrono::microseconds(dice_.Whole(0, 3000)));
    raise(SIGKILL);
    std::abort();
  }

  void SettleAndCompare() {
    for (int i = 0; i < 1000; ++i) {
      world.Run(1s);
      EXPECT_TRUE(world.server().files.FlushPendingWrites(10s));
    }
    for (const int32_t account : {kAtSea, kAshore}) {
      int64_t coins = kFirstCoins + outside_.gifts[std::to_string(account)];
      for (const Purchase& each : outside_.purchases)
        if (each.account == account && (each.step == Purchase::Paid || each.step == Purchase::PaidAgain))
          coins += each.coins;
      In(world.server(), [&] {
        EXPECT_EQ(PlayerSaveUtility::LoadLong(account, "Wallet_Coin"), coins) << "account " << account;
      });
    }
    EXPECT_GT(outside_.books.sales.size(), 100) << "too little has happened";
    EXPECT_GT(shop_.store.books().lastCommand, 20);
    EXPECT_TRUE(shop_.store.books().commands.empty()) << "orders wait for an answer";
  }

 private:
  void TestBody() override {}

  static Outside Read(const Path& file) {
    const auto text = ReadFile(file);
    return text ? FromJson<Outside>(*text) : Outside{.books = CoinShop::FirstBooks()};
  }
  // Before the server hears of it.
  void Remember() {
    outside_.books = shop_.store.books();
    WriteFileUnflushed(file_.string() + ".new", ToJson(outside_));
    std::filesystem::rename(file_.string() + ".new", file_);
  }

  void OpenStore() {
    world.Run(1s);
    In(world.server(), [&] {
      for (const int32_t account : {kAtSea, kAshore}) {
        if (PlayerSaveUtility::HasKey(account, "Wallet_Coin")) continue;
        PlayerSaveUtility::SaveLong(account, "Wallet_Coin", kFirstCoins);
        EXPECT_TRUE(PlayerSaveUtility::FlushAllAndWait(10s));
      }
    });
    world.Drop(world.Arrive(kAtSea));  // his ship stays
  }

  // A captain has its page, and may pay.
  void HearOfBaskets() {
    In(world.server(), [&] {
      for (const auto& each : ServerAuditLog::Current().Since(heard_, 500, {})) {
        heard_ = each.id;
        if (each.kind != "tebex.checkout") continue;
        const std::string ident = ServerAuditLog::ExtractDataString(each.dataJson, "basket");
        if (std::ranges::count(outside_.purchases, ident, &Purchase::txn) > 0) continue;  // the same again
        outside_.purchases.push_back({ident, kAtSea, CoinShop::kCoins});
      }
    });
  }

  void DoSomething() {
    if (dice_.Chance(0.3f)) {
      return In(world.server(), [&] {
        if (PlayerIdentityOnline* ship = world.ShipOf(kAtSea))
          TebexStore::Instance()->ServerRequestCheckout(*ship->Sibling<PlayerWalletOnline>(), 7);
      });
    }
    const int32_t account = dice_.Chance(0.5f) ? kAtSea : kAshore;
    if (dice_.Chance(0.2f)) {
      const int32_t coins = dice_.Whole(-50, 100);
      outside_.gifts[std::to_string(account)] += coins;
      return shop_.store.Order(
          {.kind = "wallet", .acc = account, .mode = "add", .coin = std::to_string(coins), .actor = "Ece"});
    }
    if (outside_.purchases.empty() || dice_.Chance(0.4f)) {
      const int32_t count = dice_.Whole(1, 4);
      outside_.purchases.push_back(
          {shop_.store.Sell(account, "", 7, count), account, count * CoinShop::kCoins, Purchase::Paid});
      return;
    }
    Purchase& purchase = outside_.purchases[dice_.Whole(0, static_cast<int32_t>(outside_.purchases.size()))];
    if (purchase.step == Purchase::PaidAgain) return;
    if (purchase.step == Purchase::Open) shop_.store.Pay(purchase.txn);
    if (purchase.step == Purchase::Paid) shop_.store.Refund(purchase.txn);
    if (purchase.step == Purchase::Refunded) shop_.store.WinDispute(purchase.txn);
    ++purchase.step;
  }
  const Path file_;
  Outside outside_;
  CoinShop shop_;
  Random dice_;
  int64_t heard_ = 0;
};

constexpr const char* kFiles[] = {"players/player_5.dat", "players/player_6.dat", "tebex/pending.json",
                                  "site_admin/applied.log"};

// Keeps a file from being written until the next day.
void FillDisk(const Path& folder, Random& dice) {
  for (const char* each : kFiles) {
    const Path fresh = folder / (std::string(each) + ".tmp");
    std::filesystem::remove(fresh);
    if (dice.Chance(0.1f) && std::filesystem::exists(fresh.parent_path()))
      std::filesystem::create_symlink("/dev/full", fresh);
  }
}

}  // namespace

TEST(CoinStore, MovesEachCoinOnceWhateverBreaks) {
  const TemporaryFolder folder;
  Random dice(3);
  for (int day = 0; day < kDays; ++day) {
    ASSERT_TRUE(IsKilledWhile(folder.path(), [&] { CoinStoreDay(folder.path(), day).PlayUntilKilled(); }))
        << "day " << day;
    FillDisk(folder.path() / "server", dice);
  }
  for (const char* each : kFiles)
    std::filesystem::remove(folder.path() / "server" / (std::string(each) + ".tmp"));
  CoinStoreDay(folder.path(), kDays).SettleAndCompare();
}
