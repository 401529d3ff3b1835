// What the web store is asked and answers, and what the website tells of its sales. Members that the game has
// no use for are left out.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"

namespace tebex {

// ---- Asked

struct Buyer {
  int32_t account_id = 0;
};
JSON_RECORD(Buyer, account_id)

struct NewBasket {
  std::string complete_url, cancel_url;
  bool complete_auto_redirect = true;
  Buyer custom;
};
JSON_RECORD(NewBasket, complete_url, cancel_url, complete_auto_redirect, custom)

struct BuyerName {
  std::string kullanici_adi;
};
JSON_RECORD(BuyerName, kullanici_adi)

struct NewPackage {
  std::string package_id;
  int32_t quantity = 1;
  Buyer custom;
  BuyerName variable_data;
};
JSON_RECORD(NewPackage, package_id, quantity, custom, variable_data)

// ---- Answered. Without "data" it is no answer; lists may have empty entries

struct PackageData {
  int32_t id = 0;
  std::string name;
  float total_price = 0;
  std::string currency;
};
JSON_RECORD(PackageData, id, name, total_price, currency)

struct PackagesEnvelope {
  std::optional<std::vector<std::optional<PackageData>>> data;
};
JSON_RECORD(PackagesEnvelope, data)

struct BasketLinks {
  std::string checkout;
};
JSON_RECORD(BasketLinks, checkout)

struct BasketQuantity {
  int32_t quantity = 1;
};
JSON_RECORD(BasketQuantity, quantity)

struct BasketPackage {
  int32_t id = 0;
  BasketQuantity in_basket;
};
JSON_RECORD(BasketPackage, id, in_basket)

struct BasketData {
  std::string ident;
  bool complete = false;  // paid
  BasketLinks links;
  std::vector<std::optional<BasketPackage>> packages;
};
JSON_RECORD(BasketData, ident, complete, links, packages)

struct BasketEnvelope {
  std::optional<BasketData> data;
};
JSON_RECORD(BasketEnvelope, data)

// ---- Sales of the website

struct WebQueueEvent {
  int64_t seq = 0;
  std::string kind, txn;
  int32_t item = 0;  // the line of the transaction
  int32_t acc = 0;   // below 1 when the website knows no account
  std::string name, via;
  int32_t pkg = 0, qty = 0;
};
JSON_RECORD(WebQueueEvent, seq, kind, txn, item, acc, name, via, pkg, qty)

struct WebQueueEnvelope {
  std::vector<JsonValue> events;  // a WebQueueEvent each
  int64_t last = 0;
};
JSON_RECORD(WebQueueEnvelope, events, last)

}  // namespace tebex
