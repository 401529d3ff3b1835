#include "game/website/SiteAdminLink.h"

#include <algorithm>
#include <unordered_set>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/PurchaseLog.h"
#include "common/saving/SavedText.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/economy/Coffer.h"
#include "game/economy/LiveMarket.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/store/CoinDeed.h"
#include "game/website/AskWeb.h"
#include "net/Network.h"

struct OrderRecord {
  int64_t id = 0;
  std::string kind;  // "wallet" or "market"
  int32_t acc = 0;
  std::string mode;               // "add" or "set"
  std::string gold, pearl, coin;  // whole numbers; what is empty stays
  std::string reason, actor;
  std::string catalog;  // the whole text of the market's file
};
JSON_RECORD(OrderRecord, id, kind, acc, mode, gold, pearl, coin, reason, actor, catalog)

struct SiteAdminLink::Order : OrderRecord {
  std::string unreadable;  // why; then only its number is known
};

struct Balances {
  int64_t gold = 0, pearl = 0, coin = 0;
};
JSON_RECORD(Balances, gold, pearl, coin)

struct SiteAdminLink::Result {
  bool ok = false;
  std::string msg;
  bool online = false;
  std::optional<Balances> before, after;
};

namespace {

constexpr double kPoll = 4, kPollWhenSilent = 30, kNextOrders = 0.5;
constexpr int kUnanswered = 3;  // polls without an answer
constexpr size_t kResultsKept = 5000;
constexpr size_t kMostTogether = 500, kOrdersPerFrame = 10;
constexpr int64_t kMostBalance = 1'000'000'000'000'000, kMostAdded = 100'000'000'000;
constexpr Goods::Kind kMoney[] = {Goods::Gold, Goods::Pearl, Goods::Coin};

std::string ActorOf(const OrderRecord& order) {
  return order.actor.empty() ? "site" : order.actor;
}

// Each number once, in the website's order.
struct OrderList {
  std::vector<SiteAdminLink::Order> answered, fresh;
  std::string unreadable;  // for the log
};

OrderList ReadOrders(const std::string& text, const SiteAdminLink::Results& results) {
  OrderList list;
  std::unordered_set<int64_t> answered, known;
  for (const auto& [order, result] : results) answered.insert(order);
  int unreadable = 0;
  const auto complain = [&](std::string_view reason) {
    constexpr size_t kLongest = 300;  // it may quote what it could not read
    if (unreadable++ == 0) list.unreadable = Utf16Prefix(reason, kLongest);
  };
  try {
    const JsonValue answer = JsonValue::Parse(text);
    const JsonValue* commands = answer.Find("commands");
    if (!commands || commands->IsNull()) return list;
    const auto* all = commands->As<JsonValue::Array>();
    if (!all) throw JsonError("commands: expected a list");
    for (const JsonValue& each : *all) {
      if (each.IsNull()) continue;
      try {
        SiteAdminLink::Order order;
        const std::string reason = ReadEntry<OrderRecord>(each, "id", &OrderRecord::id, order);
        if (order.id < 1 || !known.insert(order.id).second) continue;
        if (!reason.empty()) {
          order.unreadable = Format("Komut okunamadı: {0}", reason);
          complain(Format("Komut {0} okunamadı: {1}", order.id, reason));
        }
        (answered.contains(order.id) ? list.answered : list.fresh).push_back(std::move(order));
      } catch (const JsonError& error) {
        complain(Format("Komut okunamadı: {0}", error.what()));
      }
    }
  } catch (const JsonError& error) {
    complain(Format("Komut listesi okunamadı: {0}", error.what()));
  }
  if (unreadable > 1) list.unreadable += Format(" (toplam {0})", unreadable);
  return list;
}

// The next orders that are obeyed together. An account knows only so many, should their results be lost.
std::span<const SiteAdminLink::Order> NextGroup(std::span<const SiteAdminLink::Order> orders) {
  std::map<int32_t, int> counts;
  size_t size = 0;
  while (size < std::min(orders.size(), kMostTogether) &&
         (orders[size].acc < 1 || ++counts[orders[size].acc] <= kMostDeedsAtOnce))
    ++size;
  return orders.first(size);
}

// A line for each: the order's number, a tab, the result.
SiteAdminLink::Results ReadResults(const std::string& text) {
  SiteAdminLink::Results results;
  for (const auto& line : SavedText::Table(text, '\t', 2)) {
    std::ignore = JsonValue::Parse(line[1]);
    results.emplace_back(SavedText::Whole(line[0]), std::make_shared<std::string>(line[1]));
  }
  return results;
}

std::string WriteResults(const SiteAdminLink::Results& results) {
  std::string text;
  for (const auto& [order, result] : results) text += Format("{0}\t{1}\n", order, *result);
  return text;
}

SiteAdminLink::Purchases ReadPurchases(const std::string& text) {
  SiteAdminLink::Purchases purchases;
  for (const auto& line : SavedText::Table(text, '\t', 1)) {
    std::ignore = JsonValue::Parse(line[0]);
    purchases.push_back(std::make_shared<std::string>(line[0]));
  }
  return purchases;
}

std::string WritePurchases(const SiteAdminLink::Purchases& purchases) {
  std::string text;
  for (const auto& each : purchases) text.append(*each).append("\n");
  return text;
}

}  // namespace

// ---- The link

SiteAdminLink::SiteAdminLink()
    : applied_("site_admin/applied.log", {ReadResults, WriteResults}),
      purchases_("site_admin/purchases_pending.jsonl", {ReadPurchases, WritePurchases}) {}

void SiteAdminLink::OnStart() {
  if (Network::Current().IsServer() && !Program::Current().dataFolder.empty()) Open();
}

double SiteAdminLink::Now() {
  return Clock::Current().RealTime();
}

Path SiteAdminLink::Folder() {
  return Program::Current().dataFolder / "site_admin";
}

Path SiteAdminLink::Marker(std::string_view name) const {
  return Folder() / Format("{0}_{1}.done", name, PlayerSaveUtility::CurrentSaveSeason);
}

Routine SiteAdminLink::Open() {
  const auto reading = ReadSiteKey();
  key_ = co_await reading;
  if (key_.empty()) co_return;
  co_await linkedSince_.Load(*this);
  co_await applied_.Load(*this);
  co_await purchases_.Load(*this);
  if (linkedSince_.IsNew())
    linkedSince_.Change([](int64_t& unixMs) { unixMs = ToUnixMilliseconds(Clock::Current().UtcNow()); });
  LogInfo("[SiteAdminLink] Açık: {}", SiteApi("admin/"));
  if (!purchases_->empty())
    LogInfo("[SiteAdminLink] Gönderilmeyi bekleyen satın alma: {}", purchases_->size());

  PurchaseLog::Recorded().Subscribe(*this, [this](const std::string& purchase) {
    fresh_.push_back(std::make_shared<std::string>(purchase));
  });
  PlayerWalletOnline::Changed().Subscribe(*this, [this](int32_t account) { changed_.insert(account); });
  LiveMarket::Changed().Subscribe(*this, [this] { isCatalogueNew_ = true; });

  // Not with each one: a website that stays silent for long has many to hear of, and all are written again.
  Every(1, 1, [this] { KeepPurchases(std::exchange(fresh_, {})); });

  constexpr double kFirstOrders = 3, kFirstWallets = 8;
  Repeat(&SiteAdminLink::FollowOrders, kFirstOrders);
  Repeat(&SiteAdminLink::TellWallets, kFirstWallets);
  Repeat(&SiteAdminLink::TellCatalogue, 0);
  Repeat(&SiteAdminLink::TellPurchases, 0);
  BeginFirstTransfer();
  FindOldPurchases();
}

Routine SiteAdminLink::Repeat(Routine (SiteAdminLink::*round)(Next next), double first) {
  constexpr double kAfterAnError = 30;
  const Next next = std::make_shared<double>(Now() + first);
  while (true) {
    co_await RealSeconds{*next - Now()};
    *next = Now() + kAfterAnError;
    try {
      co_await (this->*round)(next);
    } catch (const std::exception& error) {
      LogError("[SiteAdminLink] {}", error.what());
    }
  }
}

Later<HttpAnswer> SiteAdminLink::Ask(std::string method, std::string_view path, std::string json) const {
  return AskWeb(std::move(method), SiteApi("admin/").append(path), std::move(json), key_);
}

bool SiteAdminLink::IsAccepted(std::string_view path, const HttpAnswer& answer) {
  constexpr int kGood = 200;
  // There is nothing to say to results, and a website may answer 204.
  const bool isGood = path == "ack" ? answer.IsGood() : answer.status == kGood;
  if (path != "commands") {
    if (!isGood)
      LogWarning("[SiteAdminLink] {} gönderilemedi: HTTP {} {}", path, answer.status, answer.error);
    return isGood;
  }
  if (isGood) {
    if (failures_ >= kUnanswered) LogInfo("[SiteAdminLink] Bağlantı yeniden kuruldu.");
    failures_ = 0;
  } else if (++failures_ == kUnanswered || failures_ % 60 == 0) {
    LogWarning("[SiteAdminLink] Siteye ulaşılamıyor ({}. kez): HTTP {} {}", failures_, answer.status,
               answer.error);
  }
  return isGood;
}

// ---- Orders

// The website repeats an order until it has the result, and gets the same each time. While it takes none, no
// more are obeyed, because only so many results are kept.
Routine SiteAdminLink::FollowOrders(Next next) {
  const double began = Now();
  const auto asking = Ask("GET", "commands");
  HttpAnswer answer = co_await asking;
  const bool isAccepted = IsAccepted("commands", answer);
  *next = began + (failures_ < kUnanswered ? kPoll : kPollWhenSilent);
  if (!isAccepted) co_return;
  const auto reading = InBackground([text = std::move(answer.body), results = *applied_] {
    return std::make_shared<const OrderList>(ReadOrders(text, results));
  });
  const auto list = co_await reading;
  if (list->unreadable != std::exchange(unreadable_, list->unreadable) && !unreadable_.empty())
    LogWarning("[SiteAdminLink] {}", unreadable_);

  // What it has not heard comes first: new results push the oldest out.
  const std::span<const Order> lists[] = {list->answered, list->fresh};
  for (std::span<const Order> left : lists) {
    while (!left.empty()) {
      const std::span<const Order> group = NextGroup(left);
      left = left.subspan(group.size());
      if (!FindResult(group.front().id)) co_await Obey(group);
      // What is not on the disk may still be undone by a crash.
      const auto isThere = std::make_shared<bool>(false);
      co_await WaitForDisk(*this, Folder() / "applied.log", isThere);
      if (!*isThere) co_return;
      std::string results;
      for (const Order& each : group) results.append(results.empty() ? "" : ",").append(*FindResult(each.id));
      const auto telling = Ask("POST", "ack", "{\"results\":[" + results + "]}");
      if (!IsAccepted("ack", co_await telling)) co_return;
    }
  }
  if (!list->answered.empty() || !list->fresh.empty()) *next = Now() + kNextOrders;
}

Routine SiteAdminLink::Obey(std::span<const Order> orders) {
  std::set<int32_t> accounts;
  for (const Order& each : orders)
    if (each.acc > 0) accounts.insert(each.acc);
  std::vector<Later<bool>> reading;
  for (const int32_t account : accounts) reading.push_back(PlayerSaveUtility::ReadAhead(account));
  for (const Later<bool>& each : reading) co_await each;

  for (; !orders.empty(); orders = orders.subspan(std::min(orders.size(), kOrdersPerFrame))) {
    // Results and balances reach the disk together.
    PlayerSaveUtility::SaveTogether([&] {
      for (const Order& each : orders.first(std::min(orders.size(), kOrdersPerFrame))) Obey(each);
      applied_.Save();
    });
    co_await NextFrame{};
  }
  for (const int32_t account : accounts)
    if (!Captain::AtSea(account)) PlayerSaveUtility::ReleaseFromMemory(account);
}

void SiteAdminLink::Obey(const Order& order) {
  const auto obey = [&]() -> std::optional<int64_t> {
    Result result;
    try {
      result = Execute(order);
    } catch (const std::exception& error) {
      result = {.msg = Format("Sunucu hatası: {0}", error.what())};
    }
    Remember(order.id, result);
    return result.ok ? std::optional<int64_t>(0) : std::nullopt;
  };
  if (order.kind != "wallet" || order.acc < 1) {
    obey();
    return;
  }
  // The account knows the order too, should the results be lost.
  MoveOnce({order.acc, Format("site order {0}", order.id), obey});
  if (!FindResult(order.id)) Remember(order.id, {.ok = true, .msg = "Daha önce uygulandı."});
}

SiteAdminLink::Result SiteAdminLink::Execute(const Order& order) {
  if (!order.unreadable.empty()) return {.msg = order.unreadable};
  if (order.kind == "wallet") return ChangeBalances(order);
  if (order.kind == "market") return ChangeMarket(order);
  return {.msg = "Bilinmeyen komut: " + order.kind};
}

namespace {

// In the order of kMoney; what has no value stays.
using Amounts = std::array<std::optional<int64_t>, std::size(kMoney)>;

// The answer is what is wrong with them; empty when nothing is.
std::string ReadAmounts(const OrderRecord& order, Amounts& amounts) {
  const bool isSet = order.mode == "set";
  if (order.acc < 1) return "Geçersiz hesap.";
  if (!isSet && order.mode != "add") return "Geçersiz işlem türü.";
  const std::string* const texts[] = {&order.gold, &order.pearl, &order.coin};
  for (size_t i = 0; i < amounts.size(); ++i) {
    if (IsBlank(*texts[i])) continue;
    amounts[i] = ParseInt64(*texts[i]);
    if (!amounts[i]) return "Geçersiz miktar.";
  }
  if (amounts == Amounts{}) return "Değişecek bakiye yok.";
  const int64_t least = isSet ? 0 : -kMostAdded, most = isSet ? kMostBalance : kMostAdded;
  const auto isTooMuch = [=](const auto& amount) { return amount && (*amount < least || *amount > most); };
  if (std::ranges::none_of(amounts, isTooMuch)) return {};
  return isSet ? "Bakiye 0 ile 10^15 arasında olmalı."
               : "Tek seferde en çok 100 milyar eklenip çıkarılabilir.";
}

int64_t Held(int32_t account, Goods::Kind money) {
  return Coffer::OfCaptain(account).held(money).value_or(0);
}

Balances BalancesOf(int32_t account) {
  return {Held(account, Goods::Gold), Held(account, Goods::Pearl), Held(account, Goods::Coin)};
}

// `wallet` is null for a captain ashore.
void Change(const OrderRecord& order, const Amounts& amounts, PlayerWalletOnline* wallet) {
  const auto context =
      ActivityLog::Context("site_admin", order.reason.empty() ? "siteden bakiye düzenleme" : order.reason,
                           "site:" + ActorOf(order));
  Amounts targets;
  for (size_t i = 0; i < amounts.size(); ++i) {
    if (!amounts[i]) continue;
    const int64_t now = Held(order.acc, kMoney[i]);
    targets[i] = order.mode == "set"
                     ? *amounts[i]
                     : std::clamp<int64_t>(SaturatingAdd(now, *amounts[i]), 0, std::max(now, kMostBalance));
    if (!wallet)
      PlayerWalletOnline::ChangeAshore(order.acc, kMoney[i], *targets[i] - now,
                                       {"SiteAdminLink", "ChangeBalances"});
  }
  if (wallet) wallet->ServerAdminSetBalances(targets[0], targets[1], targets[2]);
}

// "altın 500 → 700, inci 8 → 0"
std::string ChangesBetween(const Balances& before, const Balances& after) {
  std::string changes;
  const auto tell = [&](std::string_view name, int64_t was, int64_t is) {
    if (was != is) changes += Format("{0}{1} {2:N0} → {3:N0}", changes.empty() ? "" : ", ", name, was, is);
  };
  tell("altın", before.gold, after.gold);
  tell("inci", before.pearl, after.pearl);
  tell("coin", before.coin, after.coin);
  return changes;
}

}  // namespace

SiteAdminLink::Result SiteAdminLink::ChangeBalances(const Order& order) {
  Amounts amounts;
  if (std::string fault = ReadAmounts(order, amounts); !fault.empty()) return {.msg = std::move(fault)};
  const Captain captain = Captain::AtSea(order.acc);
  auto* wallet = captain ? captain.ship->object().Get<PlayerWalletOnline>() : nullptr;
  if (!wallet && !PlayerSaveUtility::SaveFileExists(order.acc))
    return {.msg = "Bu hesabın oyun kaydı yok (oyuna hiç girmemiş)."};
  if (!wallet && PlayerSaveUtility::IsWriteLocked(order.acc))
    return {.msg = "Kayıt dosyası şu an okunamıyor; değişiklik yapılmadı."};

  const Balances before = BalancesOf(order.acc);
  Change(order, amounts, wallet);
  const Balances after = BalancesOf(order.acc);

  const std::string changes = ChangesBetween(before, after), actor = ActorOf(order);
  ServerAuditLog::Log(
      "wallet.site_admin", AuditSeverity::Notice, order.acc, "",
      Format("Bakiye siteden değiştirildi ({0}{1}{2}): {3}{4}", actor, order.reason.empty() ? "" : ", ",
             order.reason, changes.empty() ? "değişiklik yok" : changes, wallet ? "" : " [çevrimdışı]"),
      "site:" + actor);
  return {.ok = true,
          .msg = changes.empty() ? "Değişiklik yok." : changes,
          .online = wallet != nullptr,
          .before = before,
          .after = after};
}

SiteAdminLink::Result SiteAdminLink::ChangeMarket(const Order& order) {
  try {
    scene().First<LiveMarket>()->ServerWriteAndApply(order.catalog);
  } catch (const std::exception& error) {
    return {.msg = error.what()};
  }
  const std::string actor = ActorOf(order);
  ServerAuditLog::Log(
      "market.live_update", AuditSeverity::Notice, 0, "",
      Format("Market kataloğu siteden güncellendi (sürüm {0}, {1}).", LiveMarket::Version(), actor),
      "site:" + actor);
  return {.ok = true,
          .msg = Format("Katalog sürüm {0} uygulandı, oyunculara gönderildi.", LiveMarket::Version())};
}

const std::string* SiteAdminLink::FindResult(int64_t order) const {
  const auto found =
      std::ranges::find(applied_->rbegin(), applied_->rend(), order, &Results::value_type::first);
  return found == applied_->rend() ? nullptr : found->second.get();
}

void SiteAdminLink::Remember(int64_t order, const Result& result) {
  JsonValue::Object members = {
      {"id", order}, {"ok", result.ok}, {"msg", result.msg}, {"online", result.online}};
  if (result.before) members.emplace_back("before", JsonValue::Parse(ToJson(*result.before)));
  if (result.after) members.emplace_back("after", JsonValue::Parse(ToJson(*result.after)));
  applied_.ChangeUnsaved([&](Results& all) {
    if (all.size() >= 2 * kResultsKept) all.erase(all.begin(), all.end() - kResultsKept);
    all.emplace_back(order, std::make_shared<std::string>(JsonValue(std::move(members)).ToText()));
  });
}
