// The server's link to the operator's website. Over it staff there change balances and the market, and see
// what captains own and buy. Where no key says that the website may, nothing of it happens.
//
// SiteAdminLink.cpp has the link and the orders that come over it, .Wallets.cpp and .Purchases.cpp what the
// website is told.
#pragma once

#include <functional>
#include <memory>
#include <set>
#include <span>

#include "common/saving/WorldRecord.h"
#include "engine/HttpClient.h"

class SiteAdminLink : public Component {
 public:
  SiteAdminLink();
  void OnStart() override;
  void OnQuit() override;

  // What came of an order, as the website gets it: one line of JSON. By the order's number, the oldest first.
  using Results = std::vector<std::pair<int64_t, std::shared_ptr<const std::string>>>;
  // Each a line of JSON.
  using Purchases = std::vector<std::shared_ptr<const std::string>>;

  struct Order;
  struct Result;
  // Null when the order was never obeyed.
  const std::string* FindResult(int64_t order) const;
  size_t PendingPurchases() const { return purchases_->size(); }

 private:
  // When the next round begins, in real time. Each round says it.
  using Next = std::shared_ptr<double>;
  static constexpr double kLook = 1;  // while there is nothing to tell
  static double Now();
  Routine Open();
  // One after the other, whatever goes wrong in one.
  Routine Repeat(Routine (SiteAdminLink::*round)(Next next), double first);
  Later<HttpAnswer> Ask(std::string method, std::string_view path, std::string json = {}) const;
  bool IsAccepted(std::string_view path, const HttpAnswer& answer);
  static Path Folder();
  // Marks what happens once in a season.
  Path Marker(std::string_view name) const;

  std::string key_;

  // ---- Orders
  Routine FollowOrders(Next next);
  Routine Obey(std::span<const Order> orders);
  void Obey(const Order& order);
  Result Execute(const Order& order);
  Result ChangeBalances(const Order& order);
  Result ChangeMarket(const Order& order);
  void Remember(int64_t order, const Result& result);

  int failures_ = 0;
  std::string unreadable_;  // what the log has told of the last orders
  WorldRecord<Results> applied_;

  // ---- Wallets and the market
  Routine TellWallets(Next next);
  Routine TellCatalogue(Next next);
  Routine BeginFirstTransfer();

  std::set<int32_t> changed_;       // accounts
  std::vector<int32_t> newcomers_;  // whom the website has never seen
  bool isFirstTransfer_ = false;
  bool isCatalogueNew_ = true;

  // ---- Purchases
  Routine TellPurchases(Next next);
  Routine FindOldPurchases();
  void KeepPurchases(Purchases more);

  WorldRecord<Purchases> purchases_;  // that the website does not know yet
  Purchases fresh_;                   // of the last second: not in the record yet
  WorldRecord<int64_t> linkedSince_{"site_admin/linked_since.txt",
                                    {[](const std::string& text) { return int64_t{std::stoll(text)}; },
                                     [](const int64_t& unixMs) { return std::to_string(unixMs); }}};
};
