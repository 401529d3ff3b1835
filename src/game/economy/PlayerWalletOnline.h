// A captain's money. It is not kept yet, so no ship carries a wallet.
#pragma once

#include <algorithm>

#include "net/NetworkComponent.h"

class PlayerWalletOnline : public NetworkComponent {
 public:
  Synced<int64_t> gold{this}, pearl{this};

  void ServerSetCurrencies(int64_t newGold, int64_t newPearl) {
    gold = std::max<int64_t>(newGold, 0);
    pearl = std::max<int64_t>(newPearl, 0);
  }
};
