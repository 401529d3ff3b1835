#include "game/store/TebexStore.h"

#include <gmock/gmock.h>

#include "CoinShop.h"
#include "Harbour.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "engine/Process.h"
#include "game/store/CoinDeed.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::UnorderedElementsAre;

namespace {

constexpr int32_t kVeli = 9;

struct TebexStoreTest : Harbour {
  CoinShop shop;

  TebexStoreTest() {
    shop.Open(world);
    OpenStore();
  }
  void OpenStore() {
    world.server().settings.Set("checkoutDomain", "shop.test");
    world.Run(2s);
  }
  // With a disk that keeps up.
  void Wait(int seconds) {
    for (int i = 0; i < 4 * seconds; ++i) {
      world.Run(250ms);
      EXPECT_TRUE(world.server().files.FlushPendingWrites(10s));
    }
  }
  void TurnClock(std::chrono::hours by) {
    In(world.server(), [&] { Clock::Current().SetUtc(Clock::Current().UtcNow() + by); });
  }
  int64_t Coins(int32_t account = kAli) {
    return In(world.server(), [&] { return PlayerSaveUtility::LoadLong(account, "Wallet_Coin"); });
  }
  // Of the store, oldest first.
  std::vector<std::string> Events() {
    return In(world.server(), [] {
      std::vector<std::string> kinds;
      for (const auto& each : ServerAuditLog::Current().Since(0, 500, {}))
        if (each.kind.starts_with("tebex.")) kinds.push_back(each.kind.substr(6));
      return kinds;
    });
  }
  void Buy(Program& client, int32_t package) {
    In(client, [&] { CoinTopUpClient::Buy(package); });
    Wait(2);
  }
};

}  // namespace

TEST_F(TebexStoreTest, SellsCoinsToACaptain) {
  // Its lists may have empty entries.
  world.website.answer = [answer = world.website.answer](const HttpRequest& request) {
    HttpAnswer given = answer(request);
    for (const char* list : {"\"packages\":[", "\"data\":["})
      given.body = ReplaceAll(given.body, std::string(list) + "{", std::string(list) + "null,{");
    return given;
  };
  Program& client = world.Arrive(kAli, "Ali_Reis");
  In(client, [] { CoinTopUpClient::Request(); });
  Wait(1);
  In(client, [] {
    ASSERT_EQ(CoinTopUpClient::Entries().size(), 1);
    EXPECT_EQ(CoinTopUpClient::Entries()[0].coins, CoinShop::kCoins);
    EXPECT_EQ(CoinTopUpClient::Entries()[0].price, "4.99 EUR");
  });
  Buy(client, 7);
  Buy(client, 7);
  const auto baskets = shop.store.books().baskets;
  ASSERT_EQ(baskets.size(), 1) << "the second came too soon";
  EXPECT_EQ(baskets[0].name, "Ali Reis");
  In(client, [] { EXPECT_THAT(CoinTopUpClient::Status(), HasSubstr("bekleyip")); });

  Wait(30);
  EXPECT_EQ(Coins(), 0) << "not paid yet";
  shop.store.Pay(baskets[0].ident);
  Wait(30);
  EXPECT_EQ(Of<PlayerWalletOnline>().coin, CoinShop::kCoins);
  In(client, [] { EXPECT_THAT(CoinTopUpClient::Status(), HasSubstr("600 Coin hesabına yüklendi")); });
  EXPECT_THAT(Events(), ElementsAre("checkout", "grant"));
  EXPECT_EQ(ReadFile(world.server().dataFolder / "tebex/pending.json"), "{\"items\":[]}");
}

TEST_F(TebexStoreTest, OpensAPageOnceForEachPress) {
  Program& client = world.Arrive(kAli);
  std::vector<std::string> opened;
  client.settings.Set("checkoutDomain", "shop.test");
  In(client, [&] { BrowserInstead() = [&](const std::string& page) { opened.push_back(page); }; });
  Buy(client, 7);
  ASSERT_EQ(opened.size(), 1);
  In(world.server(),
     [&] { Of<PlayerWalletOnline>().ToOwner<&PlayerWalletOnline::TargetTopUpCheckout>(opened[0]); });
  Wait(1);
  EXPECT_EQ(opened.size(), 1) << "a stranger's server may send any number of them";
}

TEST_F(TebexStoreTest, LooksOnceMoreBeforeItForgetsABasket) {
  for (const int32_t account : {kAli, kVeli}) {
    Program& client = world.Arrive(account);
    Buy(client, 7);
    world.Drop(client);
  }
  world.StopServer();
  shop.store.Pay("basket-1");
  world.StartServer();
  TurnClock(24h * 4);
  OpenStore();
  Wait(10);
  EXPECT_EQ(Coins(), CoinShop::kCoins);
  world.frameStep = 30;
  world.Run(5h);
  EXPECT_THAT(Events(), ElementsAre("grant")) << "the clock may be wrong";
  TurnClock(-24h * 4);
  world.Run(2h);
  TurnClock(24h * 4);
  world.Run(5h);
  EXPECT_THAT(Events(), ElementsAre("grant")) << "and it was";
  world.Run(2h);
  EXPECT_THAT(Events(), ElementsAre("grant", "dropped"));
}

TEST_F(TebexStoreTest, ForgetsABasketOfAClockThatWasAhead) {
  Program& client = world.Arrive(kAli);
  Buy(client, 7);
  world.Drop(client);
  In(world.server(), [] { Clock::Current().SetUtc(Clock::Current().UtcNow() - 24h * 365); });
  world.frameStep = 30;
  world.Run(7h);
  EXPECT_THAT(Events(), ElementsAre("checkout", "dropped"));
}

TEST_F(TebexStoreTest, OpensTheSamePageAgainUntilItIsPaid) {
  Program& client = world.Arrive(kAli);
  for (int i = 0; i < 3; ++i) {
    // Each time he has three days again.
    In(world.server(), [] { Clock::Current().SetUtc(Clock::Current().UtcNow() + 48h); });
    Buy(client, 7);
    Wait(8);
  }
  EXPECT_THAT(Events(), ElementsAre("checkout", "checkout", "checkout"));
  ASSERT_EQ(shop.store.books().baskets.size(), 1);
  shop.store.Pay("basket-1");
  Wait(15);
  EXPECT_EQ(Coins(), CoinShop::kCoins);
  Buy(client, 7);
  EXPECT_EQ(shop.store.books().baskets.size(), 2);
}

TEST_F(TebexStoreTest, WhoPaysDoesNotWaitForThoseWhoDoNot) {
  Program& client = world.Arrive(kAli);
  Buy(client, 7);
  world.Drop(client);
  const Path file = world.server().dataFolder / "tebex/pending.json";
  world.StopServer();
  auto pending = FromJson<TebexStore::PendingFile>(ReadFile(file).value());
  TebexStore::Pending unpaid = pending.items.front();
  for (int i = 0; i < 300; ++i) {
    unpaid.ident = "unpaid-" + std::to_string(i);
    unpaid.accountId = kVeli + i % 3;
    pending.items.insert(pending.items.begin(), unpaid);
  }
  WriteFile(file, ToJson(pending));
  shop.store.Pay("basket-1");
  world.StartServer();
  OpenStore();
  Wait(5);
  EXPECT_EQ(Coins(), CoinShop::kCoins);
}

TEST_F(TebexStoreTest, SellsNothingThatTheSettingsHaveNoCoinsFor) {
  Program& client = world.Arrive(kAli);
  shop.store.SetTrouble({.missing = 1});
  const Path settings = world.server().dataFolder / "live/tebex.json";
  WriteFile(settings, ReplaceAll(ReadFile(settings).value(), "\"tebexPackageId\":7", "\"tebexPackageId\":9"));
  Wait(10);
  shop.store.SetTrouble({});
  Buy(client, 7);
  In(client, [] { EXPECT_THAT(CoinTopUpClient::Status(), HasSubstr("şu an kapalı")); });
  EXPECT_TRUE(shop.store.books().baskets.empty());
}

TEST_F(TebexStoreTest, ShowsWhatTheBuyerGetsOfAPackageThatIsListedTwice) {
  const Path settings = world.server().dataFolder / "live/tebex.json";
  WriteFile(settings, ReplaceAll(ReadFile(settings).value(), "\"packages\":[",
                                 R"("packages":[{"tebexPackageId":7,"coins":50},)"));
  Program& client = world.Arrive(kAli);
  Wait(10);
  In(client, [] { CoinTopUpClient::Request(); });
  Buy(client, 7);
  In(client, [] {
    ASSERT_EQ(CoinTopUpClient::Entries().size(), 1);
    EXPECT_EQ(CoinTopUpClient::Entries()[0].coins, 50);
  });
  shop.store.Pay("basket-1");
  Wait(15);
  EXPECT_EQ(Coins(), 50);
}

TEST_F(TebexStoreTest, TellsOfAPaidBasketInWhichTheStoreShowsNothing) {
  Buy(world.Arrive(kAli), 7);
  world.website.answer = [answer = world.website.answer](const HttpRequest& request) {
    HttpAnswer given = answer(request);
    given.body = ReplaceAll(given.body, R"({"id":7,"in_basket":{"quantity":1}})", "");
    return given;
  };
  shop.store.Pay("basket-1");
  Wait(15);
  EXPECT_THAT(Events(), ElementsAre("checkout", "unmapped"));
}

TEST_F(TebexStoreTest, TakesBackWhatWasPaidAndRefundedWhileNoServerRan) {
  Program& client = world.Arrive(kAli);
  Buy(client, 7);
  world.Drop(client);
  world.StopServer();
  shop.store.Pay("basket-1");
  shop.store.Refund("basket-1");
  shop.store.Sell(kVeli, "Veli", 7, 1);
  world.StartServer();
  shop.store.SetTrouble({.wrong = 0.7f});
  OpenStore();
  Wait(300);
  EXPECT_EQ(Coins(), 0);
  EXPECT_EQ(Coins(kVeli), CoinShop::kCoins);
  EXPECT_THAT(Events(), IsSupersetOf({"grant", "web_revoke"}));
}

// The store keeps open baskets for a while only.
TEST_F(TebexStoreTest, TakesARefundBackThoughTheStoreHasForgottenAnOpenBasket) {
  Program& client = world.Arrive(kAli);
  Buy(client, 7);
  shop.store.Pay("basket-1");
  Wait(15);
  ASSERT_EQ(Coins(), CoinShop::kCoins);
  Buy(client, 7);
  world.website.answer = [answer = world.website.answer](const HttpRequest& request) {
    return request.address.ends_with("/baskets/basket-2") ? HttpAnswer{.status = 404} : answer(request);
  };
  shop.store.Refund("basket-1");
  Wait(30);
  EXPECT_EQ(Coins(), 0);
}

TEST_F(TebexStoreTest, ARefundWaitsForAnOldBasketOnlyAsLongAsTheStoreMayAnswer) {
  Program& client = world.Arrive(kAli);
  Buy(client, 7);
  shop.store.Pay("basket-1");
  Wait(15);
  Buy(client, 7);
  world.Drop(client);
  world.website.answer = [answer = world.website.answer](const HttpRequest& request) {
    return request.address.ends_with("/baskets/basket-2") ? HttpAnswer{.status = 403} : answer(request);
  };
  shop.store.Refund("basket-1");
  world.frameStep = 60;
  world.Run(26h);
  EXPECT_EQ(Coins(), CoinShop::kCoins) << "the open one is still young";
  EXPECT_THAT(Events(), ElementsAre("checkout", "grant", "checkout", "web_revoke_waits"));
  world.StopServer();
  world.StartServer();
  In(world.server(), [] { Clock::Current().SetUtc(Clock::Current().UtcNow() + 24h * 4); });
  OpenStore();
  world.Run(50min);
  EXPECT_EQ(Coins(), CoinShop::kCoins);
  world.Run(20min);
  world.frameStep = 0.05;
  Wait(15);
  EXPECT_EQ(Coins(), 0);
  EXPECT_THAT(Events(), ElementsAre("web_revoke_waits", "web_revoke", "basket_silent"));
}

TEST_F(TebexStoreTest, ARefundWaitsForAnOldBasketThatTheStoreKnowsAgain) {
  Program& client = world.Arrive(kAli);
  Buy(client, 7);
  world.Drop(client);
  TurnClock(24h * 4);
  world.frameStep = 1;
  shop.store.SetTrouble({.wrong = 1});
  world.Run(15min);
  shop.store.SetTrouble({});
  world.Run(1h);
  shop.store.Pay("basket-1");
  shop.store.Refund("basket-1");
  Wait(60);
  EXPECT_EQ(Coins(), 0);
  EXPECT_THAT(Events(), ElementsAre("checkout", "web_queue", "grant", "web_revoke"));
}

TEST_F(TebexStoreTest, PaysABasketOnceThoughItsRecordCannotBeWritten) {
  Buy(world.Arrive(kAli), 7);
  const Path records = world.server().dataFolder / "tebex/granted";
  WriteFile(records, "no folder");
  shop.store.Pay("basket-1");
  Wait(15);
  EXPECT_EQ(Coins(), CoinShop::kCoins);
  // Meanwhile the account hears of more than it remembers.
  constexpr int kOthers = 3 * kMostDeedsAtOnce;
  for (int i = 0; i < kOthers;) {
    In(world.server(), [&] {
      do MoveOnce({kAli, std::to_string(i), [] { return GiveCoins(kAli, 1, ""); }});
      while (++i % kMostDeedsAtOnce != 0);
    });
    Wait(15);
  }
  EXPECT_EQ(Coins(), CoinShop::kCoins + kOthers);
  std::filesystem::remove(records);
  Wait(15);
  EXPECT_EQ(Coins(), CoinShop::kCoins + kOthers);
  EXPECT_TRUE(std::filesystem::exists(records / "basket-1.json"));
}

TEST_F(TebexStoreTest, PaysOutMoreSalesThanItGoesThroughAtOnce) {
  constexpr int kMany = 120;
  for (int i = 0; i < kMany; ++i) shop.store.Sell(i % 2 == 0 ? kAli : kVeli, "", 7, 1);
  Wait(60);
  for (const int32_t account : {kAli, kVeli}) EXPECT_EQ(Coins(account), kMany / 2 * CoinShop::kCoins);
  EXPECT_EQ(ReadFile(world.server().dataFolder / "tebex/web_cursor.txt"), "120");
}

TEST_F(TebexStoreTest, ABackupGivesWhatWasPaidForSinceOnce) {
  const Path data = world.server().dataFolder, backup = data.string() + ".tar";
  const auto purchase = [&](const std::string& name) { WriteFile(data / "PremiumQueue" / name, ""); };
  const auto run = [](const std::string& command) { EXPECT_EQ(std::system(command.c_str()), 0) << command; };
  const Path key = data / "server.key", codes = data / "live/redeem_codes.json";
  WriteFile(key, "ours");
  WriteFile(codes, R"({"codes":[{"code":"WITHDRAWN"}]})");
  Program& client = world.Arrive(kAli);
  Wait(6);
  const Path first = data.string() + "-first.tar";
  // From before the store's settings were there.
  run("tar -cf " + first.string() + " --exclude ./live -C " + data.string() + " .");
  purchase("6_30_before.grant");
  purchase("6_0_misspelt.grant");
  Buy(client, 7);
  shop.store.Pay("basket-1");
  Wait(30);
  run("tar -cf " + backup.string() + " -C " + data.string() + " .");
  constexpr int kMany = 40;  // more than the trail keeps of what repeats
  for (int i = 0; i < kMany; ++i) purchase("9_1_" + std::to_string(i) + ".grant");
  Buy(client, 7);
  shop.store.Pay("basket-2");
  shop.store.Sell(kVeli, "Veli", 7, 1);
  Wait(30);
  shop.store.Refund("basket-2");
  Buy(client, 7);
  world.Drop(client);
  world.StopServer();
  shop.store.Pay("basket-3");
  const auto restore = [&](const Path& each) {
    run("tools/restore " + each.string() + " " + data.string() + " >/dev/null");
    // As if it had lain there for weeks.
    run(R"(sed -i -E 's/"createdUnix":[0-9]+/"createdUnix":1/g' )" + (data / "tebex/pending.json").string());
    world.StartServer();
    OpenStore();
    Wait(60);
    EXPECT_EQ(Coins(), 2 * CoinShop::kCoins);
    EXPECT_EQ(Coins(kVeli), CoinShop::kCoins);
    EXPECT_TRUE(std::filesystem::exists(data / "PremiumQueue/6_0_misspelt.grant.error"));
    const auto premiumDays = [&](int32_t account) {
      return In(world.server(), [&] {
        const int64_t left = PlayerSaveUtility::LoadLong(account, "PremiumExpire") - Clock::UnixNow();
        return left / 86'400 + 1;
      });
    };
    EXPECT_EQ(premiumDays(6), 30);
    EXPECT_EQ(premiumDays(kVeli), kMany);
    world.StopServer();
  };
  std::filesystem::remove(codes);
  for (const Path& each : {backup, backup, first, backup, first}) {
    restore(each);
    EXPECT_FALSE(std::filesystem::exists(codes)) << "withdrawn since";
  }

  // A new machine, whose server has written an example that sells nothing. Of the old one, the hourly records
  // are left.
  const Path old = data.string() + "-old";
  std::filesystem::rename(data, old);
  std::filesystem::create_directories(data / "live");
  WriteFile(key, "another");
  WriteFile(data / "live/tebex.json", "{}");
  run("cp -r " + (old / "deliveries.log").string() + " " + (old / "tebex").string() + " " + data.string());
  restore(backup);
  EXPECT_TRUE(std::filesystem::exists(codes));
}

// The command is killed when the back-up has just taken its place.
TEST(Restore, LosesNoPurchaseWhenItIsInterrupted) {
  const TemporaryFolder folder;
  const Path data = folder.path() / "data", backup = folder.path() / "backup.tar", queue = data / "CoinQueue";
  const auto run = [](const std::string& command) {
    return std::system((command + " >/dev/null 2>&1").c_str());
  };
  const std::string restore = "tools/restore " + backup.string() + " " + data.string();
  for (const char* each : {"audit", "CoinQueue"}) std::filesystem::create_directories(data / each);
  WriteFile(data / "deliveries.log", "1\tdelivered\tCoinQueue/5__coin_500__had.coin\n");
  ASSERT_EQ(run("tar -cf " + backup.string() + " -C " + data.string() + " ."), 0);
  // As an older back-up has left it, which was put back before this one.
  WriteFile(data / "deliveries.log", "");
  WriteFile(queue / "5__coin_500__had.coin", "");

  const Path killer = folder.path() / "killer";
  WriteFile(killer, "trap 'case $BASH_COMMAND in sync*) : >" + (queue / "5__coin_500__late.coin").string() +
                        ";; finish) kill -9 $$;; esac' DEBUG\n");
  EXPECT_NE(run("BASH_ENV=" + killer.string() + " " + restore), 0);
  EXPECT_TRUE(ListFiles(queue).empty());
  EXPECT_EQ(run(restore), 0);
  EXPECT_THAT(ListFiles(queue), ElementsAre(queue / "5__coin_500__late.coin"));
}

TEST_F(TebexStoreTest, FollowsWhatTheWebsiteSells) {
  // Whatever it tells, it tells twice.
  shop.store.SetTrouble({.doubled = 1});
  world.Arrive(kAli);
  Wait(12);
  auto& wallet = Of<PlayerWalletOnline>();
  const std::string sale = shop.store.Sell(kAli, "Ali", 7, 2);
  Wait(15);
  EXPECT_EQ(wallet.coin, 1200);
  In(world.server(), [&] { EXPECT_TRUE(wallet.ServerSpendCoin(900)); });
  shop.store.Refund(sale);
  Wait(15);
  EXPECT_EQ(wallet.coin, 0);
  shop.store.WinDispute(sale);
  Wait(15);
  EXPECT_EQ(wallet.coin, 300) << "what was taken back, and no more";

  const std::string toNobody = shop.store.Sell(0, "Veli", 7, 1),
                    ofNothing = shop.store.Sell(kAli, "Ali", 8, 1);
  shop.store.Refund(toNobody);
  shop.store.Refund(ofNothing);
  Wait(15);
  EXPECT_EQ(wallet.coin, 300);
  EXPECT_THAT(Events(),
              UnorderedElementsAre("web_grant", "web_revoke_short", "web_regrant", "web_unknown_player",
                                   "unmapped", "web_revoke_skip", "web_revoke_skip"));

  world.StopServer();
  for (const char* ending : {"", ".bak"})
    std::filesystem::remove(world.folder.path() / ("server/tebex/web_cursor.txt" + std::string(ending)));
  world.StartServer();
  OpenStore();
  Wait(15);
  EXPECT_EQ(Coins(), 300) << "the list was read again from its beginning";
}

TEST_F(TebexStoreTest, ARefundTakesNoMoreThanItsSaleGave) {
  const std::string sale = shop.store.Sell(kAli, "Ali", 7, 1);
  Wait(15);
  const Path settings = world.server().dataFolder / "live/tebex.json";
  WriteFile(settings, ReplaceAll(ReadFile(settings).value(), "\"coins\":500", "\"coins\":1100"));
  Wait(10);
  shop.store.Sell(kAli, "Ali", 7, 1);
  shop.store.Refund(sale);
  Wait(15);
  EXPECT_EQ(Coins(), 1200);
}

TEST_F(TebexStoreTest, AnAccountThatCannotBeWrittenHoldsUpNobodyElse) {
  const Path save = In(world.server(), [] { return PlayerSaveUtility::FilePath(kVeli); });
  std::filesystem::create_directories(save.parent_path());
  WriteFile(save, "damaged");
  const std::string sale = shop.store.Sell(kVeli, "Veli", 7, 1);
  shop.store.Sell(kAli, "Ali", 7, 1);
  shop.store.Refund(sale);
  shop.store.Sell(kVeli, "Veli", 7, 3);
  Wait(30);
  EXPECT_EQ(Coins(), CoinShop::kCoins);
  std::filesystem::remove(save);
  Wait(30);
  EXPECT_EQ(Coins(kVeli), 3 * CoinShop::kCoins);
  EXPECT_EQ(ReadFile(world.server().dataFolder / "tebex/web_cursor.txt"), "4");
}

TEST_F(TebexStoreTest, ASaleIsPaidOutOnceThoughTheWebsiteNamesTwoCaptains) {
  const std::string sale = shop.store.Sell(kAli, "Ali", 7, 1), again = shop.store.Sell(kVeli, "Veli", 7, 1);
  world.website.answer = [=, answer = world.website.answer](const HttpRequest& request) {
    HttpAnswer given = answer(request);
    given.body = ReplaceAll(given.body, again, sale);
    return given;
  };
  Wait(30);
  EXPECT_EQ(Coins(), CoinShop::kCoins);
  EXPECT_EQ(Coins(kVeli), 0);
}

TEST_F(TebexStoreTest, ASaleWaitsForItsFirstCaptainWhenTheDiskRefuses) {
  const Path markers = world.server().dataFolder / "tebex/web";
  std::filesystem::create_directories(markers.parent_path());
  WriteFile(markers, "");  // no folder: nothing can be noted there
  shop.store.Sell(kAli, "Ali", 7, 1);
  world.website.answer = [answer = world.website.answer](const HttpRequest& request) {
    HttpAnswer given = answer(request);
    if (request.address.find("/sales") == std::string::npos) return given;
    // The same sale once more, for another captain.
    const size_t first = given.body.find('{', 1), end = given.body.find('}');
    if (end == std::string::npos || given.body.find("\"grant\"") == std::string::npos) return given;
    std::string again = given.body.substr(first, end + 1 - first);
    again = ReplaceAll(ReplaceAll(again, "\"acc\":5", "\"acc\":9"), "\"seq\":1", "\"seq\":2");
    given.body.insert(end + 1, "," + again);
    given.body = ReplaceAll(given.body, "\"last\":1", "\"last\":2");
    return given;
  };
  Wait(25);
  std::filesystem::remove(markers);
  Wait(25);
  EXPECT_EQ(Coins(), CoinShop::kCoins);
  EXPECT_EQ(Coins(kVeli), 0);
}

TEST_F(TebexStoreTest, TellsTheOperatorWhatHisSettingsSwitchOff) {
  const std::string key(32, 'k'), url = "https://a.b/sales";
  const std::pair<std::string, std::vector<std::string>> cases[] = {
      {R"("webQueueUrl": ")" + url + R"(", "webQueueKey": ")" + key + '"', {}},
      {R"("webQueueUrl": "http://a.b/sales", "webQueueKey": ")" + key + '"', {"webQueueUrl"}},
      {R"("webQueueUrl": ")" + url + R"(", "webQueueKey": "secret")", {"webQueueKey"}},
      {R"("webQueueURL": ")" + url + R"(", "webQueueKey": ")" + key + '"', {"webQueueURL", "webQueueUrl"}},
      {R"("packages": [{"tebexPackageId": 7, "coin": 500}])", {"coin"}},
      {R"("packages": [{"tebexPackageId": 7, "coins": 5}, {"tebexPackageId": 7, "coins": 9}])", {"7"}},
      {R"("enabled": true)", {"publicToken"}}};
  for (const auto& [members, expected] : cases) {
    const std::string text = "{" + members + "}";
    const auto faults = In(world.server(), [&] { return TebexConfig::Read(text).FaultsIn(text); });
    ASSERT_EQ(faults.size(), expected.size()) << text;
    for (size_t i = 0; i < faults.size(); ++i) {
      EXPECT_THAT(faults[i], HasSubstr(expected[i]));
      EXPECT_THAT(faults[i], testing::Not(HasSubstr("secret")));
    }
  }
}

TEST_F(TebexStoreTest, GoesOnWithItsLastGoodSettingsAfterAStart) {
  const Path settings = world.server().dataFolder / "live/tebex.json";
  WriteFile(settings, "{");
  world.StopServer();
  shop.store.Sell(kAli, "Ali", 7, 1);
  world.StartServer();
  OpenStore();
  Wait(15);
  EXPECT_EQ(Coins(), CoinShop::kCoins);
  EXPECT_THAT(Events(), ElementsAre("config", "web_grant"));
  const auto rights = std::filesystem::status(settings.string() + ".good").permissions();
  EXPECT_EQ(rights & std::filesystem::perms::all,
            std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
}

TEST_F(TebexStoreTest, ASaleWaitsForSettingsThatGoMeanwhile) {
  const Path settings = world.server().dataFolder / "live/tebex.json";
  const std::string text = ReadFile(settings).value();
  world.website.delay = 12;
  shop.store.Sell(kAli, "Ali", 7, 1);
  Wait(10);
  std::filesystem::remove(settings);
  Wait(20);
  EXPECT_EQ(Coins(), 0);
  WriteFile(settings, text);
  Wait(40);
  EXPECT_EQ(Coins(), CoinShop::kCoins);
}

TEST_F(TebexStoreTest, TheLogTellsThatTheWebsitesSalesDoNotCome) {
  const LogRecorder log;
  world.website.answer = [](const HttpRequest&) { return HttpAnswer{403, "Who are you?", {}}; };
  Wait(40);
  EXPECT_EQ(log.Count("[Tebex] Siteden satış kuyruğuna ulaşılamıyor (3. deneme, HTTP 403)"), 1);
}

TEST_F(TebexStoreTest, ASaleThatCannotBeReadWaitsUntilTheWebsiteCorrectsIt) {
  bool isWrong = true;
  world.website.answer = [&isWrong, answer = world.website.answer](const HttpRequest& request) {
    HttpAnswer given = answer(request);
    if (isWrong) given.body = ReplaceAll(given.body, R"("qty":3)", R"("qty":"3")");
    return given;
  };
  const std::string sale = shop.store.Sell(kAli, "Ali", 7, 3);
  shop.store.Sell(kVeli, "Veli", 7, 1);
  shop.store.Refund(sale);
  Wait(30);
  EXPECT_EQ(Coins(kVeli), CoinShop::kCoins);
  EXPECT_THAT(Events(), ElementsAre("web_queue", "web_grant"));
  isWrong = false;
  Wait(15);
  EXPECT_EQ(Coins(), 0);
  EXPECT_THAT(Events(), ElementsAre("web_queue", "web_grant", "web_grant", "web_revoke"));
}

TEST_F(TebexStoreTest, OpensOnlyPagesOfThePaymentService) {
  const std::pair<const char*, bool> cases[] = {{"https://shop.test/pay/1", true},
                                                {"HTTPS://pay.Shop.test:8443?x", true},
                                                {"http://shop.test/", false},
                                                {"https://myshop.test/", false},
                                                {"https://shop.test.evil.org/", false},
                                                {"https://shop.test@evil.org/", false},
                                                {"https://shop.test:1@evil.org/", false},
                                                {"https://evil.org\\.shop.test/", false},
                                                {"https://evil.org/.shop.test", false},
                                                {"https://shop.test/\n", false},
                                                {"", false}};
  In(world.server(), [&] {
    for (const auto& [page, isTrusted] : cases)
      EXPECT_EQ(TebexStore::IsTrustedCheckoutUrl(page), isTrusted) << page;
  });
  const std::pair<const char*, const char*> names[] = {
      {"Ali_Reis", "Ali Reis"},
      {"_-_", "Kaptan5"},
      {"Şimşek!", "Şimşek"},
      {"abcdefghijklmnopqrstuvwxyz", "abcdefghijklmnopqrst"}};
  for (const auto& [name, told] : names) EXPECT_EQ(TebexStore::TebexVariableName(name, 5), told);
}
