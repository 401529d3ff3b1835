#include <gmock/gmock.h>

#include "CoinShop.h"
#include "Harbour.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "game/economy/LiveMarket.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/store/PurchaseHistory.h"
#include "game/website/LeaderboardWebSync.h"
#include "game/website/SiteAdminLink.h"
#include "game/website/SiteLiveFeed.h"
#include "game/website/WebsiteSettings.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

struct WebsiteLink : Harbour {
  CoinShop shop;

  WebsiteLink() {
    shop.Open(world);
    world.Run(1s);
  }
  // With a disk that keeps up.
  void Wait(int seconds) {
    for (int i = 0; i < 4 * seconds; ++i) {
      world.Run(250ms);
      EXPECT_TRUE(world.server().files.FlushPendingWrites(10s));
    }
  }
  int64_t Gold(int32_t account) {
    return In(world.server(), [&] { return PlayerSaveUtility::LoadLong(account, "Wallet_Gold"); });
  }
  // What the server answered to its last orders, in one text.
  std::string Obey(std::vector<SiteCommand> orders) {
    for (SiteCommand& order : orders) {
      if (order.kind.empty()) order.kind = "wallet";
      shop.store.Order(order);
    }
    Wait(6);
    return shop.store.Received("admin/ack");
  }
};

}  // namespace

TEST_F(WebsiteLink, ChangesBalancesAtSeaAndAshore) {
  constexpr int32_t kVeli = 6, kNobody = 7;
  world.Arrive(kAli);
  world.Drop(world.Arrive(kVeli));
  In(world.server(), [&] { Of<PlayerWalletOnline>().ServerSetCurrencies(20, 0); });
  EXPECT_THAT(
      Obey({{.acc = kAli, .mode = "add", .gold = "+1500", .pearl = " ", .coin = "5", .actor = "Ece"}}),
      HasSubstr(R"("ok":true,"msg":"altın 20 → 1,520, coin 0 → 5","online":true,)"
                R"("before":{"gold":20,"pearl":0,"coin":0},"after":{"gold":1520,"pearl":0,"coin":5})"));
  EXPECT_EQ(Of<PlayerWalletOnline>().gold, 1520);
  Obey({{.acc = kAli, .mode = "add", .gold = "-9000"},
        {.acc = kVeli, .mode = "set", .gold = "1000000000000000"}});
  EXPECT_EQ(Gold(kAli), 0);
  EXPECT_EQ(Gold(kVeli), 1'000'000'000'000'000);

  const std::pair<SiteCommand, const char*> refused[] = {
      {{.acc = 0, .mode = "add", .gold = "1"}, "Geçersiz hesap."},
      {{.acc = kAli, .mode = "Add", .gold = "1"}, "Geçersiz işlem türü."},
      {{.acc = kAli, .mode = "add", .gold = "1,000"}, "Geçersiz miktar."},
      {{.acc = kAli, .mode = "add"}, "Değişecek bakiye yok."},
      {{.acc = kAli, .mode = "add", .gold = "1", .coin = "100000000001"}, "100 milyar"},
      {{.acc = kAli, .mode = "set", .gold = "1000000000000001"}, "0 ile 10^15"},
      {{.acc = kNobody, .mode = "add", .gold = "1"}, "oyun kaydı yok"},
      {{.kind = "ship", .acc = kAli}, "Bilinmeyen komut: ship"}};
  for (const auto& [order, why] : refused)
    EXPECT_THAT(Obey({order}), AllOf(HasSubstr("\"ok\":false"), HasSubstr(why)));
  EXPECT_EQ(Gold(kAli), 0);
}

TEST_F(WebsiteLink, ObeysAnOrderOnceHoweverOftenItIsTold) {
  world.Drop(world.Arrive(kAli));
  shop.store.SetTrouble({.doubled = 1});
  const std::string first = Obey({{.acc = kAli, .mode = "add", .gold = "100"}});
  EXPECT_EQ(Gold(kAli), 100);
  // The website has lost the answer, and the server what it remembers of its answers.
  const SiteCommand again{.kind = "wallet", .acc = kAli, .mode = "add", .gold = "100"};
  for (const bool isLost : {false, true}) {
    world.StopServer();
    if (isLost)
      for (const char* ending : {"", ".bak"})
        std::filesystem::remove(world.folder.path() /
                                ("server/site_admin/applied.log" + std::string(ending)));
    WebStore::Books books = shop.store.books();
    books.lastCommand = 0;
    CoinShop older(books, 1);
    world.StartServer();
    older.Open(world);
    world.Run(1s);
    older.store.Order(again);
    Wait(6);
    EXPECT_EQ(Gold(kAli), 100);
    EXPECT_THAT(older.store.Received("admin/ack"),
                isLost ? HasSubstr("Daha önce") : HasSubstr("altın 0 → 100"));
  }
}

TEST_F(WebsiteLink, AnOrderThatCannotBeReadHoldsUpNoOther) {
  world.Drop(world.Arrive(kAli));
  world.website.answer = [answer = world.website.answer](const HttpRequest& request) {
    HttpAnswer given = answer(request);
    given.body = ReplaceAll(given.body, R"("gold":"7")", R"("gold":7)");
    return given;
  };
  EXPECT_THAT(Obey({{.acc = kAli, .mode = "add", .gold = "7"}, {.acc = kAli, .mode = "add", .gold = "100"}}),
              AllOf(HasSubstr(R"({"id":1,"ok":false,"msg":"Komut okunamadı: gold: )"),
                    HasSubstr(R"({"id":2,"ok":true)")));
  EXPECT_EQ(Gold(kAli), 100);
  EXPECT_TRUE(shop.store.books().commands.empty());
}

TEST_F(WebsiteLink, ObeysNoMoreThanAnAccountRemembersBeforeTheWebsiteHasHeard) {
  world.Drop(world.Arrive(kAli));
  bool isDeaf = true;
  world.website.answer = [&isDeaf, answer = world.website.answer](const HttpRequest& request) {
    if (!request.address.ends_with("/ack")) return answer(request);
    return isDeaf ? HttpAnswer{500} : (answer(request), HttpAnswer{204});
  };
  Obey(std::vector<SiteCommand>(120, {.acc = kAli, .mode = "add", .gold = "1"}));
  Wait(10);
  EXPECT_EQ(Gold(kAli), 50);
  isDeaf = false;
  Wait(6);
  EXPECT_EQ(Gold(kAli), 120);
  EXPECT_TRUE(shop.store.books().commands.empty());
}

TEST_F(WebsiteLink, HearsOfEachEventHoweverManyThereAre) {
  std::vector<std::string> told;
  world.website.answer = [&, answer = world.website.answer](const HttpRequest& request) {
    if (request.address.ends_with("/live")) {
      const std::string_view body = request.body;
      size_t count = 0;
      for (size_t at = body.find("note."); at != body.npos; at = body.find("note.", at + 1), ++count)
        told.emplace_back(body.substr(at, body.find('"', at) - at));
      EXPECT_LE(count, 60);
    }
    return answer(request);
  };
  Wait(3);
  constexpr int kAtOnce = 200;  // as many as come in 10 s on a busy evening
  std::vector<std::string> noted;
  for (int i = 0; i < kAtOnce; ++i) {
    noted.push_back("note." + std::to_string(i));
    In(world.server(), [&] { ServerAuditLog::Log(noted.back(), AuditSeverity::Info, kAli, "", ""); });
  }
  Wait(10);
  EXPECT_EQ(told, noted);
}

TEST_F(WebsiteLink, ShowsTheWebsiteWhatCaptainsOwnAndBuy) {
  constexpr int32_t kGone = 8;
  In(world.server(), [&] {
    PlayerSaveUtility::SaveString(kGone, "PlayerName", "Eski");
    PlayerSaveUtility::SaveString(kGone, "SpecialSkins", "101,5");
    PlayerSaveUtility::SaveLong(kGone, "Buff_FuseBoy", 77);
    PlayerSaveUtility::SaveInt(kGone, "StarterPack_starter_pack_1_Redeemed", 1);
    PlayerSaveUtility::FlushNow(kGone);
  });
  Program& client = world.Arrive(kAli, "Ali");
  Wait(18);
  EXPECT_THAT(
      shop.store.Received("admin/wallets"),
      HasSubstr(R"({"acc":8,"name":"Eski","gold":0,"pearl":0,"coin":0,"mojo":0,"level":0,"premiumUntil":0,)"
                R"("online":false,"owned":{"premiumUntil":0,"buffs":[{"id":"fuse_boy","name":"Fitil Çocuğu",)"
                R"("until":77}],"gunnerSupport":false,"skins":[{"id":101,"name":"Kuzgun"},)"
                R"({"id":5,"name":""}],"packs":[{"id":"starter_pack_1","name":"Paket"}]}})"));
  In(world.server(), [&] { Of<PlayerWalletOnline>().ServerSetCurrencies(5000, 0); });
  EXPECT_EQ(Buy(client, "powder", 2), 200);
  Wait(10);
  EXPECT_THAT(shop.store.Received("admin/wallets"), HasSubstr(R"("name":"Ali","gold":4800)"));
  EXPECT_THAT(shop.store.Received("admin/purchases"), HasSubstr(R"("paid":[{"cur":"gold","n":200}])"));
  EXPECT_THAT(shop.store.Received("live"),
              AllOf(HasSubstr(R"("version":"0.2","status":{)"), HasSubstr("Ali")));
  EXPECT_THAT(shop.store.Received("leaderboard-update"), HasSubstr(R"("fleets":[)"));
}

TEST_F(WebsiteLink, ChangesTheMarket) {
  Wait(2);
  EXPECT_THAT(Obey({{.kind = "market", .catalog = R"({"items":[{"market":"shop","id":"powder"}]})"}}),
              HasSubstr("bilinmeyen market 'shop'"));
  EXPECT_THAT(Obey({{.kind = "market",
                     .catalog = R"({"version":7,"items":[{"market":"normal","id":"powder","price":90},)"
                                R"({"market":"parked","id":"snowball","price":70}]})"}}),
              HasSubstr("Katalog sürüm 7 uygulandı"));
  Wait(2);
  EXPECT_THAT(
      shop.store.Received("admin/catalog"),
      AllOf(HasSubstr(R"({"version":7,"items":[{"market":"normal","id":"powder","name":"powder")"),
            HasSubstr(R"("price":90,"currency":"gold","amount":1,"outOfStock":false,"isNew":false,)"
                      R"("rotation":-1,"deal":false,"badge":"","overridden":true,"base":{"price":100,)"),
            HasSubstr(R"({"market":"parked","id":"snowball","name":"snowball","desc":"","price":70)")));
  EXPECT_THAT(ReadFile(world.server().dataFolder / "live/market.json").value(), HasSubstr("\"version\":7"));

  EXPECT_THAT(Obey({{.kind = "market", .catalog = ""}}), HasSubstr("Katalog sürüm 0 uygulandı"));
  Wait(4);
  world.StopServer();
  world.StartServer();
  world.Run(1s);
  In(world.server(), [] { EXPECT_EQ(Content().market.Find("powder")->price, 100); });
  EXPECT_TRUE(In(world.server(), [] {
                return ServerAuditLog::Current().Latest(9, {.kind = "market.live_error"});
              }).empty());
}

TEST(PurchaseHistory, PutsPurchasesTogetherAgain) {
  const auto at = [](int64_t ms, const char* kind, const char* unit, int64_t delta, const char* more = "") {
    return ServerAuditLog::Entry{
        .unixMs = ms,
        .kind = kind,
        .accountId = 5,
        .playerName = "Ali",
        .dataJson = std::string(R"({"src":"market","det":"Barut","id":"powder","nm":"Barut")") + more + "}",
        .unit = unit,
        .delta = delta};
  };
  PurchaseHistory history;
  for (const auto& each :
       {at(1000, "money.gold", "gold", -200), at(1500, "item.gain", "item", 2),
        at(7500, "item.gain", "item", 9),  // of something else
        at(8000, "money.gold", "gold", -100), at(8100, "money.gold", "gold", 100, R"(,"refund":true)"),
        at(9000, "money.gold", "gold", -900, R"(,"repeats":9)"), at(20000, "money.pearl", "pearl", -3)})
    history.Add(each);
  EXPECT_THAT(
      history.Finish(),
      ElementsAre(
          R"({"key":"h-1000-5-75e1ee0b","t":1000,"acc":5,"name":"Ali","market":"market","item":"Barut",)"
          R"("paid":[{"cur":"gold","n":200}],"got":[{"type":"item","id":"powder","nm":"Barut","n":2}]})",
          HasSubstr(R"("paid":[{"cur":"pearl","n":3}],"got":[])")));
}

TEST_F(WebsiteLink, SettingsThatNameNothingAreTold) {
  In(world.server(), [] {
    Settings& settings = Program::Current().settings;
    settings.Set("trustCertificate", "/no/such.pem");
    settings.Set("siteKeyFile", "/no/such.txt");
    settings.Set("website", "corvane.example");
    Scene::Current().Add("Settings").Add<WebsiteSettings>();
  });
  world.Run(1s);
  const auto alarms = In(world.server(), [] {
    return ServerAuditLog::Current().Latest(9, {.minSeverity = 3, .kind = "server.settings"});
  });
  ASSERT_EQ(alarms.size(), 3u);
  EXPECT_THAT(alarms[0].message, HasSubstr("corvane.example"));
  EXPECT_THAT(alarms[1].message, HasSubstr("siteKeyFile"));
  EXPECT_THAT(alarms[2].message, HasSubstr("/no/such.pem"));
}
