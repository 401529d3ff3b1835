// A captain's purchases in the normal, the black and the VIP market. The client says what it wants, and what
// the captain has agreed to; the server checks everything, takes the money, delivers, and answers with one
// text.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "common/content/Goods.h"
#include "net/NetworkComponent.h"

struct MarketItemDefinition;
enum class MarketCurrencyType : int32_t;

class PlayerMarketBuyerOnline : public NetworkComponent {
 public:
  enum class Market : int32_t { Normal, Black, Vip };

  // What a captain reads before he says yes.
  struct Terms {
    int64_t price = 0;  // in the list
    MarketCurrencyType currency = {};
    int64_t total = 0;            // with his discounts
    std::vector<Goods> contents;  // of one purchase
  };
  Terms TermsOf(const MarketItemDefinition& offer, int32_t quantity, Market market) const;
  // Nothing is bought when he would pay more by now, or get less.
  void CmdBuyMarketItem(std::string itemId, int32_t amount, Market market, Terms seen);

  // ---- On either side
  // As parts of the price: 0.1 for 10 %.
  struct Discounts {
    float premium = 0, islands = 0;
  };
  Discounts DiscountsOn(const MarketItemDefinition& offer, Market market) const;
  // What it costs this captain; none for a number without sense.
  std::optional<int64_t> PriceOf(const MarketItemDefinition& offer, int32_t quantity, Market market) const;
  // A finished text. One that ends in what was spent tells of a purchase.
  void TargetMarketResult(std::string message);

  bool IsForOwnerOnly() const override { return true; }

 private:
  struct Order;
  struct Purchase;

  Purchase Prepare(const Order& order);
  Purchase PreparePack(const Order& order);
  Purchase PrepareGoods(const Order& order);
  void Pay(const Order& order, const Purchase& purchase);
  static int32_t BoughtThisWeek(const Order& order);
  void Refuse(std::string reason);

  double lastBuyTime_ = -1;  // network time
};
