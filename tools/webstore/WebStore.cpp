/*
 * Plays two services for the game's server, a store with baskets and a website with sales and
 * commands, and fails on purpose now and then. A request enters at Answer, which tries the pages
 * for people first, then draws its troubles and hands the rest to Do, where AnswerStore and
 * AnswerSite take turns. An empty optional means "not my path" and passes the request on. They
 * share books_ under gate_, which is recursive because the desk calls public methods such as Sell
 * and Refund while Answer already holds it. Sales are only ever appended, and their numbers follow
 * from the length of the list.
 */
#include "webstore/WebStore.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "webstore/Pages.h"

namespace {

// ---- What the game's server sends

struct BuyerTag {
  int32_t account_id = 0;
};
JSON_RECORD(BuyerTag, account_id)

struct NewBasket {
  std::string complete_url, cancel_url;
  bool complete_auto_redirect = false;
  // The account in here is kept with the basket, so that a later refund can say whose purchase it
  // takes back.
  BuyerTag custom;
};
JSON_RECORD(NewBasket, complete_url, cancel_url, complete_auto_redirect, custom)

struct BuyerName {
  // Goes into SoldBasket::name when a package is added.
  std::string kullanici_adi;
};
JSON_RECORD(BuyerName, kullanici_adi)

struct AddedPackage {
  // Comes as text and is parsed before it is compared with the numeric SoldPackage::id.
  std::string package_id;
  int32_t quantity = 0;
  BuyerTag custom;
  BuyerName variable_data;
};
JSON_RECORD(AddedPackage, package_id, quantity, custom, variable_data)

struct CommandResult {
  // Matches SiteCommand::id; a result takes the command with the same number off the waiting list.
  int64_t id = 0;
};
JSON_RECORD(CommandResult, id)

struct CommandResults {
  std::vector<CommandResult> results;
};
JSON_RECORD(CommandResults, results)

// ---- Answers

HttpAnswer Json(const std::string& body) {
  return {200, body, {{"Content-Type", "application/json"}}};
}

// `what` as the web store wraps it.
HttpAnswer Data(const std::string& what) {
  return Json("{\"data\":" + what + "}");
}

// 303 makes the browser fetch the new address with GET, so reloading the page it lands on does not
// send the form, and with it a sale or a refund, a second time.
HttpAnswer GoTo(std::string address) {
  return {303, {}, {{"Location", std::move(address)}}};
}

// Decodes a submitted form: "reason=too+late%21&gold=50" gives reason "too late!" and gold "50".
std::map<std::string, std::string> ReadForm(std::string_view body) {
  std::map<std::string, std::string> fields;
  for (const std::string_view pair : Split(body, '&')) {
    // Without '=' the whole pair is the key: equals is then the pair's length, the loop below
    // starts past the end, and the value stays empty.
    const size_t equals = std::min(pair.find('='), pair.size());
    std::string value;
    for (size_t i = equals + 1; i < pair.size(); ++i) {
      // Two characters must follow the '%', or it is kept as it stands: "5%" remains "5%".
      const bool isCoded = pair[i] == '%' && i + 2 < pair.size();
      value += isCoded ? static_cast<char>(std::stoi(std::string(pair.substr(i + 1, 2)), nullptr, 16))
               : pair[i] == '+' ? ' '
                                : pair[i];
      if (isCoded) i += 2;
    }
    // If a field comes twice, the last one counts.
    fields[std::string(pair.substr(0, equals))] = value;
  }
  return fields;
}

template <class List>
List Twice(List list) {
  // insert may not read from the list it is growing, hence the copy.
  const List once = list;
  list.insert(list.end(), once.begin(), once.end());
  return list;
}

}  // namespace

// No trouble is set at first, and it is not part of the books: after a restart everything works
// until the desk says otherwise.
WebStore::WebStore(std::string address, std::string key, Books books, uint64_t seed)
    : address_(std::move(address)), key_(std::move(key)), books_(std::move(books)), chance_(seed) {}

HttpServer::Reply WebStore::Answer(const Request& request) {
  const std::lock_guard lock(gate_);
  // People see their pages whatever happens to the others.
  if (auto answer = AnswerPeople(request)) return *answer;
  // The lock is given up when this returns and taken again inside the returned function, so the 20
  // s of waiting hold up nobody else. The request is captured by value because the function runs
  // after Answer has ended. Nothing is done before the wait is over.
  if (chance_.Chance(trouble_.late)) {
    return [this, request] {
      constexpr auto kTooLong = 20s;
      std::ignore = Later<int>().WaitFor(kTooLong, request.ending);
      const std::lock_guard later(gate_);
      return Do(request);
    };
  }
  // Set before Do, because AnswerSite reads it to decide whether its lists hold everything twice.
  isDoubled_ = chance_.Chance(trouble_.doubled);
  // The first answer is dropped. With 4 baskets in the books, a doubled request for a new one
  // makes basket-5 and basket-6, and the caller hears only of basket-6.
  if (isDoubled_) std::ignore = Do(request);
  HttpAnswer answer = Do(request);
  // Drawn after Do, so the books have changed although the caller learns nothing of it. Drawing
  // earlier would turn a lost answer into a lost request.
  if (chance_.Chance(trouble_.missing)) return HttpAnswer{};
  if (!chance_.Chance(trouble_.wrong)) return answer;
  if (chance_.Chance(0.5f)) return HttpAnswer{500, "<h1>This store is having a bad day.</h1>"};
  // Status and headers stay as they were; the caller finds out only when it reads the body.
  answer.body.resize(answer.body.size() / 2);
  return answer;
}

// Exceptions from the handlers end here as a 400 with their text, so a handler can read a body
// without checking it first.
HttpAnswer WebStore::Do(const Request& request) {
  try {
    if (auto answer = AnswerStore(request)) return *answer;
    if (auto answer = AnswerSite(request)) return *answer;
    return {404};
  } catch (const std::exception& error) {
    return {400, error.what()};
  }
}

// ---- The web store

SoldBasket* WebStore::FindBasket(std::string_view ident) {
  // The pointer is into the vector: it holds until the next basket is added, which may move them
  // all.
  const auto found = std::ranges::find(books_.baskets, ident, &SoldBasket::ident);
  return found == books_.baskets.end() ? nullptr : &*found;
}

std::optional<HttpAnswer> WebStore::AnswerStore(const Request& request) {
  const auto parts = Split(request.path, '/');  // "", "api", "accounts", token, "baskets", ident
  // Five parts make the indices up to 4 valid below. "/api/baskets/basket-3/packages" splits into
  // "", "api", "baskets", "basket-3", "packages"; the sixth part, for looking up one basket, is
  // checked separately.
  if (parts.size() < 5 || parts[1] != "api") return std::nullopt;
  const bool isPost = request.method == "POST";
  if (parts[2] == "accounts") {
    if (parts[3] != key_) return HttpAnswer{403};
    if (parts[4] == "packages") return Data(ToJson(books_.packages));
    if (parts[4] == "baskets" && isPost) {
      const auto wanted = FromJson<NewBasket>(request.body);
      // The number comes from the count, so baskets must not be removed: a shorter list would give
      // out a name again.
      books_.baskets.push_back({.ident = Format("basket-{0}", books_.baskets.size() + 1),
                                .account = wanted.custom.account_id,
                                .completeUrl = wanted.complete_url,
                                .cancelUrl = wanted.cancel_url});
      return BasketAnswer(books_.baskets.back());
    }
    const SoldBasket* basket = parts.size() > 5 ? FindBasket(parts[5]) : nullptr;
    return basket ? BasketAnswer(*basket) : HttpAnswer{404};
  }
  if (parts[2] != "baskets" || parts[4] != "packages" || !isPost) return std::nullopt;
  const auto added = FromJson<AddedPackage>(request.body);
  SoldBasket* basket = FindBasket(parts[3]);
  // Text that is no number becomes 0, which also marks a basket without a package, and ends in the
  // 404 below as long as nothing on sale has the id 0.
  const int32_t package = ParseInt(added.package_id).value_or(0);
  if (!basket || std::ranges::count(books_.packages, package, &SoldPackage::id) == 0) return HttpAnswer{404};
  // A basket has room for one package; adding another replaces it.
  basket->package = package;
  basket->name = added.variable_data.kullanici_adi;
  return BasketAnswer(*basket);
}

// Package 0 gives an empty list. With package 102 the list is
// [{"id":102,"in_basket":{"quantity":1}}]. Doubled braces in the patterns come out as single ones.
HttpAnswer WebStore::BasketAnswer(const SoldBasket& basket) const {
  const std::string packages =
      basket.package == 0 ? "" : Format("{{\"id\":{0},\"in_basket\":{{\"quantity\":1}}}}", basket.package);
  return Data(Format("{{\"ident\":{0},\"complete\":{1},\"links\":{{\"checkout\":{2}}},\"packages\":[{3}]}}",
                     JsonString(basket.ident), basket.isPaid ? "true" : "false",
                     JsonString(address_ + "/pay/" + basket.ident), packages));
}

// Only marks the basket and writes no sale: the game's server sees "complete" turn true when it
// asks for the basket again. Paying twice changes nothing.
void WebStore::Pay(const std::string& ident) {
  const std::lock_guard lock(gate_);
  if (SoldBasket* basket = FindBasket(ident)) basket->isPaid = true;
}

// ---- The website

std::optional<HttpAnswer> WebStore::AnswerSite(const Request& request) {
  constexpr std::string_view kSite = "/api/game/";
  if (!request.path.starts_with(kSite)) return std::nullopt;
  const std::string what = request.path.substr(kSite.size());
  // The leaderboards have their key in the body.
  if (what != "leaderboard-update" && request.Header("X-Game-Key") != key_) return HttpAnswer{403};
  if (request.method == "POST") {
    // Kept whole under the rest of the path, "admin/ack" for instance, and replaces the one
    // before.
    received_[what] = request.body;
    if (what == "admin/ack") {
      // A command is handed out on each request until its result arrives. Numbers that are no
      // longer waiting remove nothing, so a repeated result does no harm.
      for (const CommandResult& result : FromJson<CommandResults>(request.body).results)
        std::erase_if(books_.commands, [&](const SiteCommand& each) { return each.id == result.id; });
    }
    return Json("{}");
  }
  if (what == "admin/commands")
    return Json("{\"commands\":" + ToJson(isDoubled_ ? Twice(books_.commands) : books_.commands) + "}");
  if (what != "sales") return std::nullopt;
  // Without '=' find gives npos, and adding 1 wraps to 0, so the whole query is parsed. What is no
  // number counts as 0 and brings all sales.
  const int64_t after = ParseInt64(request.query.substr(request.query.find('=') + 1)).value_or(0);
  std::vector<SaleEvent> events;
  std::ranges::copy_if(books_.sales, std::back_inserter(events),
                       [&](const SaleEvent& each) { return each.seq > after; });
  // "last" is the seq of the newest sale, whatever was asked for: of 5 sales, those after 3 are 4
  // and 5, with last 5. Doubling repeats the events but leaves last alone.
  return Json(Format("{{\"events\":{0},\"last\":{1}}}", ToJson(isDoubled_ ? Twice(events) : events),
                     books_.sales.size()));
}

// Numbers run from 1 without gaps, which holds only while nothing is taken out of the list. The
// caller must hold gate_.
void WebStore::Tell(SaleEvent event) {
  event.seq = static_cast<int64_t>(books_.sales.size()) + 1;
  books_.sales.push_back(std::move(event));
}

std::string WebStore::Sell(int32_t account, const std::string& name, int32_t package, int32_t quantity) {
  const std::lock_guard lock(gate_);
  // Refunds and won disputes use up numbers too: after web-1 and its refund, the next sale is
  // web-3.
  std::string txn = Format("web-{0}", books_.sales.size() + 1);
  Tell({.kind = "grant",
        .txn = txn,
        .acc = account,
        .name = name,
        .via = "web",
        .pkg = package,
        .qty = quantity});
  return txn;
}

void WebStore::Refund(const std::string& txn) {
  const std::lock_guard lock(gate_);
  // A purchase in the game goes by the name of its basket and has no grant among the sales, so its
  // event is put together from the basket.
  if (const SoldBasket* basket = FindBasket(txn)) {
    return Tell({.kind = "revoke",
                 .txn = txn,
                 .acc = basket->account,
                 .name = basket->name,
                 .via = "game",
                 .pkg = basket->package});
  }
  const auto sale = std::ranges::find(books_.sales, txn, &SaleEvent::txn);
  if (sale == books_.sales.end()) return;
  // The copy brings along account, package and quantity; its old seq is replaced in Tell.
  SaleEvent refund = *sale;
  refund.kind = "revoke";
  Tell(refund);
}

void WebStore::WinDispute(const std::string& txn) {
  const std::lock_guard lock(gate_);
  // Works from the refund, not the sale, and so covers purchases in the game as well. Without a
  // refund there is nothing to win back.
  const auto refund = std::ranges::find_if(
      books_.sales, [&](const SaleEvent& each) { return each.txn == txn && each.kind == "revoke"; });
  if (refund == books_.sales.end()) return;
  SaleEvent won = *refund;
  won.kind = "regrant";
  Tell(won);
}

void WebStore::Order(SiteCommand command) {
  const std::lock_guard lock(gate_);
  // Counted apart from the list, which shrinks as results arrive: once 1 and 2 are answered, the
  // next is still 3.
  command.id = ++books_.lastCommand;
  books_.commands.push_back(std::move(command));
}

void WebStore::SetTrouble(Trouble trouble) {
  const std::lock_guard lock(gate_);
  trouble_ = trouble;
}

WebStore::Books WebStore::books() const {
  const std::lock_guard lock(gate_);
  return books_;
}

std::string WebStore::Received(const std::string& what) const {
  const std::lock_guard lock(gate_);
  const auto found = received_.find(what);
  return found == received_.end() ? "" : found->second;
}

// ---- What people see

std::optional<HttpAnswer> WebStore::AnswerPeople(const Request& request) {
  constexpr std::string_view kPay = "/pay/";
  if (request.path.starts_with(kPay)) {
    const std::string ident = request.path.substr(kPay.size());
    const SoldBasket* basket = FindBasket(ident);
    if (!basket) return HttpAnswer{404};
    if (request.method == "POST") {
      // Leaves the list of baskets alone, so the pointer is still good on the next line.
      Pay(ident);
      return GoTo(basket->completeUrl);
    }
    const auto package = std::ranges::find(books_.packages, basket->package, &SoldPackage::id);
    return PaymentPage(*basket, package == books_.packages.end() ? SoldPackage{} : *package);
  }
  if (request.path == "/") return Desk();
  if (request.path == "/paid" || request.path == "/cancelled") return FarewellPage(request.path == "/paid");
  if (request.method != "POST" || request.path != "/desk") return std::nullopt;
  auto form = ReadForm(request.body);
  const auto number = [&](const char* name) { return ParseInt(form[name]).value_or(0); };
  const auto share = [&](const char* name) { return static_cast<float>(number(name)) / 100; };
  // form[…] below may add missing fields as empty text; a std::map leaves references to its other
  // entries valid.
  const std::string& what = form["do"];
  if (what == "sell")
    Sell(number("account"), form["name"], number("package"), std::max(1, number("quantity")));
  else if (what == "refund")
    Refund(form["txn"]);
  else if (what == "win")
    WinDispute(form["txn"]);
  else if (what == "trouble")
    SetTrouble({share("late"), share("missing"), share("wrong"), share("doubled")});
  else if (what == "order")
    Order({.kind = form["kind"],
           .acc = number("account"),
           .mode = form["mode"],
           .gold = form["gold"],
           .pearl = form["pearl"],
           .coin = form["coin"],
           .reason = form["reason"],
           .actor = "desk",
           .catalog = form["catalog"]});
  return GoTo("/");
}

HttpAnswer WebStore::Desk() const {
  return DeskPage(books_, trouble_, received_);
}
