// Stands in for the web store that sells coins and for the operator's website, so that purchases can be tried
// out on one machine. It speaks their side over HTTP, and people use its pages: "/pay/…" to pay, and "/", the
// desk, for everything else that happens there: sales, refunds, won disputes, orders to the game's server.
//
// Every answer can go wrong, as often as `trouble` says.
#pragma once

#include <map>
#include <mutex>

#include "base/Json.h"
#include "base/Random.h"
#include "engine/HttpServer.h"

struct SoldPackage {
  int32_t id = 0;
  std::string name;
  float total_price = 0;
  std::string currency = "EUR";
};
JSON_RECORD(SoldPackage, id, name, total_price, currency)

struct SoldBasket {
  std::string ident, name;
  int32_t account = 0, package = 0;
  bool isPaid = false;
  std::string completeUrl, cancelUrl;
};
JSON_RECORD(SoldBasket, ident, name, account, package, isPaid, completeUrl, cancelUrl)

// What the website tells the game's server of a sale.
struct SaleEvent {
  int64_t seq = 0;
  std::string kind, txn;
  int32_t item = 0, acc = 0;
  std::string name, via;
  int32_t pkg = 0, qty = 1;
};
JSON_RECORD(SaleEvent, seq, kind, txn, item, acc, name, via, pkg, qty)

// An order of the website to the game's server, which answers with a result.
struct SiteCommand {
  int64_t id = 0;
  std::string kind;
  int32_t acc = 0;
  std::string mode, gold, pearl, coin, reason, actor, catalog;
};
JSON_RECORD(SiteCommand, id, kind, acc, mode, gold, pearl, coin, reason, actor, catalog)

class WebStore {
 public:
  using Request = HttpServer::Request;

  // Whatever it knows, so that it can go on after a restart.
  struct Books {
    std::vector<SoldPackage> packages;
    std::vector<SoldBasket> baskets;
    std::vector<SaleEvent> sales;
    std::vector<SiteCommand> commands;  // not answered yet
    int64_t lastCommand = 0;
  };
  // Each from 0, never, to 1, always.
  struct Trouble {
    float late = 0;     // by 20 s, longer than anybody waits
    float missing = 0;  // what was asked for is done, and the answer is lost
    float wrong = 0;    // … or is an error page, or breaks off in the middle
    float doubled = 0;  // done twice, and lists hold everything twice
  };

  // `address` is where others find it, `key` what the game's server has to show.
  WebStore(std::string address, std::string key, Books books, uint64_t seed = 1);

  // On any thread.
  HttpServer::Reply Answer(const Request& request);

  // ---- What people do there
  void Pay(const std::string& ident);
  // On the website, which knows the buyer's account, or 0. Gives the number of the sale.
  std::string Sell(int32_t account, const std::string& name, int32_t package, int32_t quantity);
  // The buyer has his money back, for a sale here or in the game; and the store has it again.
  void Refund(const std::string& txn);
  void WinDispute(const std::string& txn);
  void Order(SiteCommand command);
  void SetTrouble(Trouble trouble);
  Books books() const;
  // The newest of that kind from the game's server: "live", "admin/wallets" …
  std::string Received(const std::string& what) const;

 private:
  HttpAnswer Do(const Request& request);
  std::optional<HttpAnswer> AnswerStore(const Request& request);
  std::optional<HttpAnswer> AnswerSite(const Request& request);
  std::optional<HttpAnswer> AnswerPeople(const Request& request);
  HttpAnswer BasketAnswer(const SoldBasket& basket) const;
  HttpAnswer Desk() const;
  SoldBasket* FindBasket(std::string_view ident);
  void Tell(SaleEvent event);

  const std::string address_, key_;
  mutable std::recursive_mutex gate_;
  Books books_;
  Trouble trouble_;
  Random chance_;
  bool isDoubled_ = false;                       // the answer that is being made
  std::map<std::string, std::string> received_;  // the newest of each kind from the game's server
};
JSON_RECORD(WebStore::Books, packages, baskets, sales, commands, lastCommand)
