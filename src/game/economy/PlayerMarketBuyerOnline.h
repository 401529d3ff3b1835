// A captain's purchases in the normal, the black and the VIP market. The client says what it wants, and at
// what price it saw it; the server checks everything, takes the money, delivers, and answers with one text.
#pragma once

#include <optional>
#include <string>

#include "net/NetworkComponent.h"

struct MarketItemDefinition;
enum class MarketCurrencyType : int32_t;

class PlayerMarketBuyerOnline : public NetworkComponent {
 public:
  enum class Market : int32_t { Normal, Black, Vip };

  // Nothing is bought when the price is no longer the one that was seen.
  void CmdBuyMarketItem(std::string itemId, int32_t amount, Market market, int64_t seenPrice,
                        MarketCurrencyType seenCurrency);
  // What it costs this captain, on either side; none for a number without sense.
  std::optional<int64_t> PriceOf(const MarketItemDefinition& offer, int32_t quantity, Market market) const;
  // A finished text. One that ends in what was spent tells of a purchase.
  void TargetMarketResult(std::string message);

  bool IsForOwnerOnly() const override { return true; }

 private:
  struct Order;
  struct Purchase;

  Purchase Prepare(const Order& order);
  Purchase PrepareDeck(const Order& order, int32_t deck, bool isElite);
  Purchase PreparePack(const Order& order);
  Purchase PrepareSkin(const Order& order, int32_t skinId);
  Purchase PrepareSupport(const Order& order);
  Purchase PrepareGoods(const Order& order);
  void Pay(const Order& order, const Purchase& purchase);
  static int32_t BoughtThisWeek(const Order& order);
  void Refuse(std::string reason);

  double lastBuyTime_ = -1;  // network time
};
