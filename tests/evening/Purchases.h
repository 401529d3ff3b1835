// What captains buy in the evening, one thing at a time, so that each can be looked at by itself.
#pragma once

#include "Orders.h"
#include "support/Possessions.h"

struct Purchase {
  std::string text;
  Possessions change;        // of his money and what else he pays with, by the offer that he sees now
  std::function<void()> buy;  // on the server
};
using MakePurchase = std::function<Purchase(Occasion&, Object& ship)>;

const std::vector<MakePurchase>& AllPurchases();
