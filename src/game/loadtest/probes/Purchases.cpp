#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Catalogues.h"
#include "common/maps/OwnShip.h"
#include "engine/Program.h"
#include "game/economy/PlayerMarketBuyerOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/store/PlayerPremiumOnline.h"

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
  std::string Text() const { return fmt::format("gold={} pearl={} coin={}", gold, pearl, coin); }
};

std::string NoticeSince(const std::string& before) {
  const std::string now = Seen::NewestNotice();
  return now == before ? "(no new message)" : now;
}

std::vector<Offer> OffersOf(const char* name, Market source, const Catalogue<MarketItemDefinition>& market) {
  std::vector<Offer> offers;
  for (const MarketItemDefinition& item : market) offers.push_back({name, source, &item});
  return offers;
}

// ---- In the market's window

std::string WithoutMarkup(std::string_view text) {
  std::string plain;
  bool isMarkup = false;
  for (const char c : text) {
    isMarkup |= c == '<';
    if (!isMarkup) plain += c;
    isMarkup &= c != '>';
  }
  return plain;
}

// The last number of the question's line with the total: what it would cost without discounts stands before.
int64_t TotalIn(const std::string& question) {
  const std::string plain = WithoutMarkup(question);
  const auto lines = Split(plain, '\n');
  int64_t total = 0;
  for (const std::string_view word : Split(lines.size() > 1 ? lines[1] : lines[0], ' '))
    total = ParseInt64(ReplaceAll(std::string(word), ".", "")).value_or(total);
  return total;
}

Routine BuyInWindow(LoadTestMode::Bot& bot, Offer offer, int32_t amount) {
  const MarketItemDefinition& item = *offer.item;
  const std::string window = "MarketWindowV2/";
  co_await bot.Click(window + "Card_" + item.itemId, 0);
  if (amount > 1) co_await bot.Click(window + "More", 0);
  co_await bot.Click(window + "Buy", 0);
  const int64_t shown = TotalIn(Seen::Read(Seen::Find(window + "Question")));
  const Balance before = Balance::Now();
  const std::string notice = Seen::NewestNotice();
  const bool isPremium = OfOwnShip<PlayerPremiumOnline>()->IsPremium(), isAsked = Seen::Find(window + "Yes");
  co_await bot.Click(window + "Yes", isAsked ? 2.2 : 0);
  const Balance now = Balance::Now();
  bot.Row(fmt::format("buy{}_{}_{},0", amount, offer.market, item.itemId),
          "cur={} price={} x{} shown={} charged={} premium={} dGold={} dPearl={} dCoin={} msg={}",
          EnumName(item.currencyType), item.price, amount, shown,
          before.In(item.currencyType) - now.In(item.currencyType), isPremium, now.gold - before.gold,
          now.pearl - before.pearl, now.coin - before.coin,
          isAsked ? NoticeSince(notice) : "(not on sale now)");
}

// Of these one has one, or a time that nobody doubles here.
bool IsBoughtOnce(std::string_view id) {
  return id.find("deck") != id.npos || id.find("skin") != id.npos || id.starts_with("premium") ||
         id.starts_with("starter") || id == "gunner_support";
}

}  // namespace

Routine ProbeAllPurchases(LoadTestMode::Bot& bot) {
  co_await RealSeconds{9};
  bot.Row("buy_start,0", "{}", Balance::Now().Text());
  std::vector<Offer> vip = OffersOf("vip", Market::Vip, Content().vipMarket);
  // They change the prices of all that comes after them.
  std::ranges::stable_partition(
      vip, [](const Offer& offer) { return !offer.item->itemId.starts_with("premium"); });
  const std::pair<const char*, std::vector<Offer>> markets[] = {
      {"Src_Normal", OffersOf("market", Market::Normal, Content().market)},
      {"Src_Black", OffersOf("black", Market::Black, Content().blackMarket)},
      {"Src_Vip", vip}};
  TopBarDrawers::Press("MarketButton");
  co_await RealSeconds{1};
  if (!Seen::Find("MarketWindowV2")) {
    bot.Row("buy_error,0", "no MarketWindowV2");
    Program::Current().Quit();
    co_return;
  }
  for (const int32_t amount : {1, 2}) {
    for (const auto& [tab, offers] : markets) {
      co_await bot.Click(fmt::format("MarketWindowV2/{}", tab), 0.5);
      for (const Offer& offer : offers) {
        if (amount == 1 || !IsBoughtOnce(offer.item->itemId)) co_await BuyInWindow(bot, offer, amount);
      }
    }
  }
  bot.Row("buy_end,0", "{}", Balance::Now().Text());
  co_await RealSeconds{1};
  Program::Current().Quit();
}

Routine ProbeCoinPurchases(LoadTestMode::Bot& bot) {
  co_await RealSeconds{8};
  bot.Row("coin_start,0", "{} pearl={}", Balance::Now().coin, Balance::Now().pearl);
  std::vector<Offer> offers = OffersOf("vip", Market::Vip, Content().vipMarket);
  for (const Offer& offer : OffersOf("black", Market::Black, Content().blackMarket)) offers.push_back(offer);
  for (const auto& [market, source, item] : offers) {
    if (item->currencyType != MarketCurrencyType::Coin) continue;
    const Balance before = Balance::Now();
    const std::string notice = Seen::NewestNotice();
    auto* buyer = OfOwnShip<PlayerMarketBuyerOnline>();
    buyer->ToServer<&PlayerMarketBuyerOnline::CmdBuyMarketItem>(item->itemId, 1, source,
                                                                buyer->TermsOf(*item, 1, source));
    co_await RealSeconds{2};
    const Balance now = Balance::Now();
    bot.Row(fmt::format("coinbuy_{}_{},0", market, item->itemId),
            "price={} coinDelta={} pearlDelta={} goldDelta={} msg={}", item->price, now.coin - before.coin,
            now.pearl - before.pearl, now.gold - before.gold, NoticeSince(notice));
  }
  bot.Row("coin_end,0", "{}", Balance::Now().coin);
  co_await RealSeconds{1};
  Program::Current().Quit();
}
