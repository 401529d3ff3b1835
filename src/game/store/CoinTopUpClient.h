// The coins that the server sells for money, as the market shows them. So far no server does: no payment
// service stands behind it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct CoinTopUpClient {
  struct Entry {
    int32_t id = 0;
    std::string title;
    int64_t coins = 0;
    std::string price;  // "1.99 EUR"
  };

  // An empty catalogue ends the sale.
  static void SetCatalog(std::vector<Entry> entries);
  static const std::vector<Entry>& Entries();
  static bool IsEnabled() { return !Entries().empty(); }
};
