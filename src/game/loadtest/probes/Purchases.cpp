#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "game/economy/MarketRules.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"

namespace {

using Market = PlayerMarketBuyerOnline::Market;
struct Offer {
  std::string market;
  Market source;
  const MarketItemDefinition* item;
};

struct Balance {
  int64_t gold, pearl, coin;
  static Balance Now() {
    const auto& wallet = *OfOwnShip<PlayerWalletOnline>();
    return {wallet.gold, wallet.pearl, wallet.coin};
  }
  int64_t In(MarketCurrencyType currency) const {
    return currency == MarketCurrencyType::Gold ? gold : currency == MarketCurrencyType::Pearl ? pearl : coin;
  }
};

// Of three markets what is on sale now.
std::vector<Offer> AllOffers() {
  std::vector<Offer> offers;
  for (const auto& [name, market] :
       {std::pair("market", Market::Normal), {"black", Market::Black}, {"vip", Market::Vip}}) {
    for (const MarketItemDefinition* item : MarketWindowV2::Items(market)) {
      if (VipRotation::IsBuyable(*item, Clock::Current().UtcNow())) offers.push_back({name, market, item});
    }
  }
  return offers;
}

Routine Buy(LoadTestMode::Bot& bot, std::string key, Offer offer, int32_t amount) {
  const MarketItemDefinition& item = *offer.item;
  auto& buyer = *OfOwnShip<PlayerMarketBuyerOnline>();
  const Balance before = Balance::Now();
  const int64_t shown = buyer.PriceOf(item, amount, offer.source).value_or(0);
  buyer.ToServer<&PlayerMarketBuyerOnline::CmdBuyMarketItem>(item.itemId, amount, offer.source, item.price,
                                                             item.currencyType);
  co_await RealSeconds{2.2};
  const Balance now = Balance::Now();
  bot.Row(key + "_" + offer.market + "_" + item.itemId,
          "price={} x{} shown={} charged={} dGold={} dPearl={} dCoin={} msg={}", item.price, amount, shown,
          before.In(item.currencyType) - now.In(item.currencyType), now.gold - before.gold,
          now.pearl - before.pearl, now.coin - before.coin, Seen::Read(Seen::Find("RewardMessages")));
}

// Of these one has one, or a time that nobody doubles here.
bool IsBoughtOnce(std::string_view id) {
  return id.find("deck") != id.npos || id.find("skin") != id.npos || id.starts_with("premium") ||
         id.starts_with("starter") || id == "gunner_support";
}

}  // namespace

Routine ProbeAllPurchases(LoadTestMode::Bot& bot) {
  co_await RealSeconds{9};
  std::vector<Offer> offers = AllOffers();
  // They change the prices of all that comes after them.
  std::ranges::stable_partition(
      offers, [](const Offer& offer) { return !offer.item->itemId.starts_with("premium"); });
  for (const int32_t amount : {1, 2}) {
    for (const Offer& offer : offers) {
      if (amount == 1 || !IsBoughtOnce(offer.item->itemId))
        co_await Buy(bot, "buy" + std::to_string(amount), offer, amount);
    }
  }
  bot.Row("buy_end", "{}", true);
  co_await RealSeconds{1};
  Program::Current().Quit();
}

Routine ProbeCoinPurchases(LoadTestMode::Bot& bot) {
  co_await RealSeconds{8};
  bot.Row("coin_start", "{}", Balance::Now().coin);
  const std::vector<Offer> offers = AllOffers();
  for (const Offer& offer : offers) {
    if (offer.item->currencyType == MarketCurrencyType::Coin) co_await Buy(bot, "coinbuy", offer, 1);
  }
  bot.Row("coin_end", "{}", Balance::Now().coin);
  co_await RealSeconds{1};
  Program::Current().Quit();
}
