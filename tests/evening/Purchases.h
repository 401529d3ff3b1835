// What captains buy in the evening, one thing at a time, so that each can be looked at by itself.
#pragma once

#include "Orders.h"
#include "support/Possessions.h"

struct Purchase {
  std::string text;
  Possessions price;          // below 0, as he sees it now; above 0 is money that he gets
  std::function<void()> buy;  // on the server
};
// Empty when that is the price, and he has got something for it.
std::string WhatIsWrong(const Purchase& purchase, const Possessions& change);

using MakePurchase = std::function<Purchase(Occasion&, Object& ship)>;

const std::vector<MakePurchase>& AllPurchases();
