#include <gmock/gmock.h>

#include "Harbour.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/ServerNotice.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/MarketItemTexts.h"
#include "game/economy/MarketRules.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerStarterPackOnline.h"
#include "game/economy/view/ShipSupportPageUI.h"
#include "game/store/PlayerPremiumOnline.h"

namespace {

struct MarketTest : Harbour {
  Program& client = world.Arrive(kAli);
  MarketTest() {
    world.Run(3s);
    In(world.server(), [&] {
      Of<PlayerWalletOnline>().ServerAddGold(100'000);
      Of<PlayerWalletOnline>().ServerAddCoin(1000);
    });
  }
};

}  // namespace

TEST_F(MarketTest, SellsEveryKindOfGoods) {
  const int32_t hull = Of<PlayerStatsOnline>().maxHp;
  EXPECT_EQ(Buy(client, "powder", 3), 300);
  EXPECT_EQ(Of<PlayerItemInventoryOnline>().GetItemAmount("powder"), 3);
  EXPECT_EQ(Buy(client, "iron", 2), 200);
  EXPECT_EQ(Of<PlayerAmmoInventoryOnline>().GetAmmoAmount("iron"), 20);
  EXPECT_EQ(Buy(client, "bone", 1), 100);
  EXPECT_EQ(Of<PlayerHarpoonOnline>().GetCount("bone"), 1);
  EXPECT_EQ(Buy(client, "cannon_60", 2), 200);
  EXPECT_EQ(Of<PlayerCannonInventoryOnline>().OwnedOf("cannon_60"), 2);
  const int64_t sails = Of<PlayerShipInventoryOnline>().OwnedOf("rig_sail");
  EXPECT_EQ(Buy(client, "rig_sail", 1), 100);
  EXPECT_EQ(Of<PlayerShipInventoryOnline>().OwnedOf("rig_sail"), sails + 1);
  EXPECT_EQ(Buy(client, "cutthroat", 5), 500);
  EXPECT_EQ(Of<PlayerPirateInventoryOnline>().OwnedOf("cutthroat"), 5);
  EXPECT_EQ(Buy(client, "ship_skin_101", 1), 100);
  EXPECT_TRUE(Of<PlayerShipSkinOnline>().HasSpecialSkin(101));
  EXPECT_EQ(Buy(client, "gunner_support", 1), 100);
  EXPECT_TRUE(Of<PlayerTimedBuffOnline>().hasGunnerSupport);
  EXPECT_EQ(Buy(client, "gunner_support", 1), 0) << "it stays for good";
  EXPECT_EQ(Buy(client, "fuse_boy", 1), 100);
  EXPECT_NEAR(Of<PlayerTimedBuffOnline>().GetFuseBoyRemainingSeconds(), 14 * 86'400, 60);
  EXPECT_EQ(Buy(client, "gold_deck_1", 1), 100);
  EXPECT_EQ(Of<PlayerStatsOnline>().maxHp, hull + 5000);
  EXPECT_EQ(Of<PlayerCannonInventoryOnline>().CurrentMaxEquippedCannons(), 111);
  EXPECT_EQ(Buy(client, "premium_7", 1, Market::Vip, 100, Currency::Coin), 100);
  EXPECT_NEAR(Of<PlayerPremiumOnline>().RemainingSeconds(), 7 * 86'400, 60);
  EXPECT_FALSE(Of<PlayerTimedBuffOnline>().HasRepairmanJohn()) << "premium only keeps one who is there";
  EXPECT_EQ(Buy(client, "powder", 1), 90) << "a premium member pays less";
  EXPECT_EQ(Buy(client, "gold_deck_2", 1), 100) << "but not for decks";
}

TEST_F(MarketTest, SellsNothingOnBadOrders) {
  struct Order {
    const char* what;
    std::string id = "powder";
    int32_t amount = 1;
    Market market = Market::Normal;
    int64_t price = 100;
    Currency currency = Currency::Gold;
  };
  const Order orders[] = {
      {.what = "nothing", .amount = 0},
      {.what = "less than nothing", .amount = -1},
      {.what = "more than anybody may", .amount = 1001},
      {.what = "the greatest number", .amount = INT32_MAX},
      {.what = "unknown goods", .id = "unicorn"},
      {.what = "no id", .id = ""},
      {.what = "sold out", .id = "patch"},
      {.what = "of another market", .market = Market::Vip},
      {.what = "no market", .market = static_cast<Market>(7)},
      {.what = "an old price", .price = 99},
      {.what = "a price of the greatest number", .price = INT64_MAX},
      {.what = "another currency", .currency = Currency::Pearl},
      {.what = "two of what one can have once", .id = "ship_skin_101", .amount = 2},
      {.what = "a deck before its turn", .id = "gold_deck_2"},
      {.what = "an elite deck before the gold ones", .id = "elite_deck_1"},
      {.what = "more than a week's", .id = "cannon_60", .amount = 11},
  };
  for (const Order& order : orders) {
    EXPECT_EQ(Buy(client, order.id, order.amount, order.market, order.price, order.currency), 0)
        << order.what;
  }
  EXPECT_EQ(Of<PlayerItemInventoryOnline>().GetItemAmount("powder"), 0);

  EXPECT_EQ(Buy(client, "powder", 1000), 99'900) << "a round thousand buys 999";
  EXPECT_EQ(Buy(client, "powder", 2), 0) << "too poor";
  EXPECT_EQ(Of<PlayerItemInventoryOnline>().GetItemAmount("powder"), 999);
}

TEST_F(MarketTest, SaysWhenTheFuseBoyBegins) {
  In(world.server(), [&] { Of<PlayerTimedBuffOnline>().ServerAddGunLoaderDays(14); });
  EXPECT_EQ(Buy(client, "fuse_boy", 1), 100);
  EXPECT_THAT(CaptainWorld::ScreenOf(client), testing::HasSubstr("Gun Loader gidince başlar, kalan gün: 14"));
  const auto supports = In(client, [] { return ShipSupportPageUI::Active(); });
  EXPECT_THAT(supports, testing::Contains(testing::Field(&ShipSupportPageUI::Support::time,
                                                         "Başlamasına: 14g · Süresi: 14g")));
}

TEST_F(MarketTest, SellsOnceForTwoClicks) {
  const auto click = [&] {
    In(client, [] {
      auto* buyer = Network::Current().localPlayer()->object().Get<PlayerMarketBuyerOnline>();
      buyer->ToServer<&PlayerMarketBuyerOnline::CmdBuyMarketItem>(
          "powder", 1, Market::Normal, PlayerMarketBuyerOnline::Terms{.price = 100, .total = 100});
    });
  };
  click();
  EXPECT_EQ(Buy(client, "powder", 1), 100);
}

TEST_F(MarketTest, TakesWhatTheCaptainHasAgreedToAndNoMore) {
  const auto agreeTo = [&](const char* id) {
    return In(client, [id] {
      return OfOwnShip<PlayerMarketBuyerOnline>()->TermsOf(*Content().market.Find(id), 1, Market::Normal);
    });
  };
  In(world.server(), [&] { Of<PlayerPremiumOnline>().AddPremiumDays(1); });
  world.Run(1s);
  const auto asAMember = agreeTo("powder");
  EXPECT_EQ(asAMember.total, 90);
  In(world.server(), [&] { Of<PlayerPremiumOnline>().premiumExpireUnix = 0; });
  EXPECT_EQ(Buy(client, "powder", 1, Market::Normal, asAMember), 0) << "it costs 100 by now";
  EXPECT_EQ(Buy(client, "powder", 1), 100);

  const auto whole = agreeTo("starter_pack_1");
  In(world.server(), [] {
    auto& pack = *Content().starterPacks.Find("starter_pack_1");
    pack.goldReward = 1000;
    pack.premiumDays = 0;
  });
  EXPECT_EQ(Buy(client, "starter_pack_1", 1, Market::Normal, whole), 0) << "it held premium";

  std::string told;
  In(client, [&] {
    Network::Current().OnMessageFromServer<ServerNotice>(
        [&](const ServerNotice& notice) { told = HudUi::Unpack(notice.text); });
  });
  In(world.server(), [] { Content().market.Find("powder")->outOfStock = true; });
  EXPECT_EQ(Buy(client, "powder", 1), 0);
  EXPECT_EQ(told, "Bu ürün artık satışta değil; ödeme alınmadı.");
}

TEST_F(MarketTest, PromisesOneOfWhatComesOneByOne) {
  for (const char* id : {"fuse_boy", "gold_deck_1", "ship_skin_101", "starter_pack_1"}) {
    const std::string name = In(client, [id] {
      MarketItemDefinition offer = *Content().market.Find(id);
      offer.amountPerPurchase = 30;  // by an operator's file
      return MarketItemTexts::NameWithAmount(offer);
    });
    EXPECT_THAT(name, testing::HasSubstr("(x1)"));
  }
}

TEST_F(MarketTest, LimitsWhatAWeekSells) {
  EXPECT_EQ(Buy(client, "cannon_60", 7), 700);
  EXPECT_EQ(Buy(client, "cannon_60", 4), 0);
  EXPECT_EQ(Buy(client, "cannon_60", 3), 300);
  EXPECT_EQ(Buy(client, "cannon_60", 1), 0) << "ten are a week's, however often one comes";
  EXPECT_EQ(Buy(client, "starter_pack_1", 1), 50) << "it cost 100 and held 50";
  EXPECT_EQ(Of<PlayerCannonInventoryOnline>().OwnedOf("cannon_30"), 24) << "with the new captain's twenty";
  In(world.server(), [] { Clock::Current().SetUtc(Clock::Current().UtcNow() + std::chrono::days(7)); });
  EXPECT_EQ(Buy(client, "cannon_60", 10), 1000);
  EXPECT_EQ(Buy(client, "starter_pack_1", 1), 0) << "it can be had only once";
  In(world.server(), [] { Content().starterPacks.Find("starter_pack_1")->oneTimeOnly = false; });
  for (const int64_t cost : {50, 0})
    EXPECT_EQ(Buy(client, "starter_pack_1", 1), cost) << "others once a week";
}

TEST_F(MarketTest, SellsOnlyWhatTheWeekOffers) {
  const auto turnTo = [&](UtcTime moment) { In(world.server(), [&] { Clock::Current().SetUtc(moment); }); };
  In(world.server(), [] { Content().market.Find("cutthroat")->rotationGroup = 1; });
  for (const int32_t week : {0, 1, 2}) {
    turnTo(VipRotation::EpochUtc + week * VipRotation::Week + 1h);
    EXPECT_EQ(Buy(client, "cutthroat", 1), week == 1 ? 100 : 0) << "week " << week;
  }
}

TEST_F(MarketTest, SellsMorePearlsWhileTheEventLasts) {
  struct Moment {
    int64_t secondsAfterStart, pearls;
    const char* when;
  };
  In(world.server(), [&] {
    const StarterPackDefinition pearls = {.packId = "Pearl_Pack_1", .pearlReward = 500},
                                other = {.packId = "starter_pearl_pack_1", .pearlReward = 500};
    const UtcTime start = std::chrono::sys_days(std::chrono::January / 1 / 2026);  // for an hour
    for (const Moment& moment : {Moment{-1, 500, "a second before"}, Moment{0, 1500, "from the first second"},
                                 Moment{3599, 1500, "to the last"}, Moment{3600, 500, "and not after it"}}) {
      Clock::Current().SetUtc(start + std::chrono::seconds(moment.secondsAfterStart));
      EXPECT_EQ(PlayerStarterPackOnline::ContentsOf(pearls)[0].amount, moment.pearls) << moment.when;
      EXPECT_EQ(PlayerStarterPackOnline::ContentsOf(other)[0].amount, 500) << moment.when;
    }
  });
}

TEST_F(MarketTest, GivesThePriceBackWhenNothingArrives) {
  In(world.server(), [&] {
    auto& wallet = Of<PlayerWalletOnline>();
    using Payment = PlayerWalletOnline::Payment;
    EXPECT_EQ(wallet.ServerPay(Currency::Gold, 500, [] { return false; }), Payment::Refunded);
    EXPECT_EQ(
        wallet.ServerPay(Currency::Gold, 500, []() -> bool { throw std::runtime_error("lost at sea"); }),
        Payment::Refunded);
    EXPECT_EQ(wallet.ServerPay(Currency::Gold, 0, [] { return true; }), Payment::TooPoor);
    EXPECT_EQ(wallet.ServerPay(Currency::Gold, -5, [] { return true; }), Payment::TooPoor);
    EXPECT_EQ(wallet.gold, 100'000);
  });
}
