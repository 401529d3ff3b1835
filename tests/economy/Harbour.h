// A captain at sea with money, and markets that sell one thing of each kind.
#pragma once

#include <gtest/gtest.h>

#include "base/Numbers.h"
#include "common/content/Catalogues.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "support/CaptainWorld.h"

struct Harbour : testing::Test {
  static constexpr int32_t kAli = 5;
  using Market = PlayerMarketBuyerOnline::Market;
  using Currency = MarketCurrencyType;

  CaptainWorld world;

  // With `more` in its tables.
  explicit Harbour(const CaptainWorld::Tables& more = CaptainWorld::NothingElse, Path serverData = {})
      : world(
            [more](Catalogues& content) {
              FillTables(content);
              more(content);
            },
            std::move(serverData)) {}

  static void FillTables(Catalogues& content) {
    content.playerShip->maxHp = 1000;
    content.items.Add({.itemId = "powder", .displayName = "Barut", .isPowderBuff = true});
    content.items.Add({.itemId = "patch", .displayName = "Yama", .isHealItem = true, .healAmount = 300});
    content.ammunition.Add({.ammoId = "iron", .displayName = "Gülle"});
    content.harpoons.Add({.harpoonId = "bone", .displayName = "Zıpkın"});
    content.cannons.Add(
        {.cannonId = "cannon_60", .displayName = "60'lık Top", .nonHollowAmmoDamageBonus = 30});
    content.cannons.Add({.cannonId = "cannon_30", .displayName = "30'luk Top"});
    content.sails.Add({.sailId = "rig_sail", .displayName = "Yelken"});
    content.pirates.Add({.pirateId = "cutthroat", .displayName = "Korsan"});
    content.skins.Add({.skinId = 101, .skinName = "Kuzgun", .skinCategory = ShipSkinCategory::Special});
    for (int32_t deck = 1; deck <= 8; ++deck) {
      content.decks.Add({.deckId = "gold_deck_" + std::to_string(deck), .deckIndex = deck});
      content.decks.Add({.deckId = "elite_deck_" + std::to_string(deck),
                         .deckIndex = deck,
                         .deckTier = DeckTier::Elite,
                         .bonusCannons = 10,
                         .bonusHp = 10'000});
    }
    content.starterPacks.Add({.packId = "starter_pack_1",
                              .displayName = "Paket",
                              .goldReward = 50,
                              .premiumDays = 2,
                              .extraRewards = {{StarterPackRewardKind::Cannon, "cannon_30", 4}}});
    for (const char* id :
         {"powder", "iron", "bone", "cannon_60", "rig_sail", "cutthroat", "ship_skin_101", "starter_pack_1",
          "gunner_support", "fuse_boy", "gold_deck_1", "gold_deck_2", "elite_deck_1"})
      content.market.Add({.itemId = id, .displayName = id, .price = 100});
    content.market.Find("iron")->amountPerPurchase = 10;
    content.market.Find("fuse_boy")->amountPerPurchase = 14;  // as operators write his days
    content.market.Add({.itemId = "patch", .displayName = "patch", .outOfStock = true});
    content.parkedOffers.Add({.itemId = "snowball", .displayName = "snowball", .price = 1500});
    content.vipMarket.Add({.itemId = "premium_7",
                           .displayName = "Premium",
                           .currencyType = Currency::Coin,
                           .price = 100,
                           .amountPerPurchase = 7});
  }

  Object& Ship() { return world.ShipOf(kAli)->object(); }
  template <class T>
  T& Of() {
    return *Ship().Get<T>();
  }
  // As an operator who edits live/market.json.
  void KeepMarketFile(const std::string& text) {
    const Path file = world.server().dataFolder / "live/market.json";
    std::filesystem::create_directories(file.parent_path());
    WriteFile(file, text);
    std::filesystem::last_write_time(file, std::filesystem::file_time_type(std::chrono::hours(++changes_)));
    world.Run(4s);
  }
  // As the captain's client does, or a changed one. Says what the purchase cost.
  int64_t Buy(Program& client, const std::string& id, int32_t amount, Market market = Market::Normal,
              int64_t seenPrice = 100, Currency seenCurrency = Currency::Gold) {
    return Buy(client, id, amount, market,
               {.price = seenPrice,
                .currency = seenCurrency,
                .total = SaturatingMultiply<int64_t>(seenPrice, std::max(1, amount))});
  }
  int64_t Buy(Program& client, const std::string& id, int32_t amount, Market market,
              const PlayerMarketBuyerOnline::Terms& seen) {
    const auto money = [&] { return Of<PlayerWalletOnline>().gold + Of<PlayerWalletOnline>().coin; };
    const int64_t before = money();
    In(client, [&] {
      auto* buyer = Network::Current().localPlayer()->object().Get<PlayerMarketBuyerOnline>();
      buyer->ToServer<&PlayerMarketBuyerOnline::CmdBuyMarketItem>(id, amount, market, seen);
    });
    world.Run(300ms);
    return before - money();
  }

 private:
  int changes_ = 0;
};
