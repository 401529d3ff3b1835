// Buying coins, as the captain's program knows it: what is on sale, how far his purchase is, and the page on
// which he pays, which opens in his browser. The coins come without it: the server follows the payment.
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

  // Asks the server what is on sale, at most every 5 s.
  static void Request();
  static void Buy(int32_t id);

  // ---- What the server says
  // An empty catalogue ends the sale.
  static void SetCatalog(std::vector<Entry> entries);
  static void SetStatus(std::string status);
  // Nothing happens for a page that is not the payment service's.
  static void OpenCheckout(const std::string& url);

  // ---- For windows
  static const std::vector<Entry>& Entries();
  static bool IsEnabled() { return !Entries().empty(); }
  static int Version();  // another one for each catalogue
  // Of the purchase; empty before one.
  static const std::string& Status();
};
