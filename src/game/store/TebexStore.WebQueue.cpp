// What the website has sold, refunded and won back. It numbers these events; the store goes through them in
// order and keeps the number of the last. A marker for each keeps them from counting twice, should the
// website begin anew.
#include <algorithm>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/saving/ServerAuditLog.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "game/store/CoinDeed.h"
#include "game/store/TebexApi.h"
#include "game/store/TebexStore.h"
#include "game/website/AskWeb.h"

namespace {

constexpr size_t kMostPerPoll = 100;
constexpr int kMostItems = 999;

// What the store keeps of an event that it is done with.
struct SaleMarker {
  int32_t accountId = 0;
  int64_t coins = 0;     // that moved
  bool granted = false;  // whether the account was touched
  int64_t unix = 0;
};
JSON_RECORD(SaleMarker, accountId, coins, granted, unix)

std::optional<SaleMarker> ReadMarker(const AtomicFileUtility& files, const Path& file) {
  const auto text = files.ReadAllTextOrBackup(file);
  if (!text) return std::nullopt;
  try {
    return FromJson<SaleMarker>(*text);
  } catch (const JsonError&) {
    return SaleMarker{};
  }
}

// Of one line of a transaction.
struct Markers {
  std::optional<SaleMarker> own, grant, revoke;
};

bool IsOne(const tebex::WebQueueEvent& event) {
  constexpr std::string_view kKinds[] = {"grant", "revoke", "regrant"};
  return TebexConfig::IsSafeId(event.txn) && event.item >= 0 && event.item <= kMostItems &&
         std::ranges::count(kKinds, event.kind) > 0;
}

struct Report {
  std::string_view kind;
  AuditSeverity severity;
  std::string message;
};

// `worth` is what the sale comes to, `moved` what was given or taken; nothing when the account was not
// touched.
Report ReportOf(const tebex::WebQueueEvent& event, int64_t worth, std::optional<int64_t> moved,
                bool wasGiven) {
  const std::string who = event.name.empty() ? Format("hesap {0}", event.acc) : "'" + event.name + "'";
  if (event.kind == "grant") {
    if (moved) {
      const bool isOnline = static_cast<bool>(Captain::AtSea(event.acc));
      return {"tebex.web_grant", AuditSeverity::Notice,
              Format("{0} coin yüklendi (siteden, Tebex işlemi {1}{2}", *moved, event.txn,
                     isOnline ? ")." : ", oyuncu çevrimdışı).")};
    }
    if (event.acc < 1) {
      return {
          "tebex.web_unknown_player", AuditSeverity::Alert,
          Format("Siteden ödeme geldi ama {0} adında hesap bulunamadı — coin VERİLMEDİ. Tebex işlemi {1}, "
                 "paket {2} x{3}. Doğru hesabı bulup elle yükle.",
                 who, event.txn, event.pkg, event.qty)};
    }
    return {
        "tebex.unmapped", AuditSeverity::Alert,
        Format("Siteden ödenen paket {0} tebex.json'da yok — karşılığı VERİLMEDİ (Tebex işlemi {1}). Elle "
               "teslim et.",
               event.pkg, event.txn)};
  }
  if (event.kind == "regrant") {
    return {
        "tebex.web_regrant", AuditSeverity::Notice,
        Format("{0} coin iade edildi (itiraz kazanıldı, Tebex işlemi {1}).", moved.value_or(0), event.txn)};
  }
  if (!wasGiven) {
    return {"tebex.web_revoke_skip", AuditSeverity::Notice,
            Format("İade/itiraz geldi ama bu ödemenin coin'i hiç yüklenmemişti (Tebex işlemi {0}). İşlem "
                   "yapılmadı.",
                   event.txn)};
  }
  if (!moved) {
    return {
        "tebex.web_revoke_manual", AuditSeverity::Alert,
        Format("İade/itiraz geldi ama coin otomatik geri alınamadı (hesap ya da paket eşlemesi yok). Tebex "
               "işlemi {0}, paket {1}. Elle düş.",
               event.txn, event.pkg)};
  }
  if (*moved >= worth) {
    return {"tebex.web_revoke", AuditSeverity::Notice,
            Format("{0} coin geri alındı (iade/itiraz, Tebex işlemi {1}).", *moved, event.txn)};
  }
  return {
      "tebex.web_revoke_short", AuditSeverity::Alert,
      Format("İade/itiraz: {0} coin geri alınacaktı, hesapta yalnız {1} vardı ({2} coin harcanmış). Tebex "
             "işlemi {3}. Gerekirse hesabı incele.",
             worth, *moved, worth - *moved, event.txn)};
}

}  // namespace

struct TebexStore::WebEvent : tebex::WebQueueEvent {
  std::string unreadable;  // why; then only its number is known
  bool isDoneWith = false;
  std::vector<std::string> silentBaskets;  // for which a refund waits no longer
};

struct TebexStore::WebNews {
  WebEvents events;
  int64_t last = 0;
  std::string unreadable;  // the first, and why
};

// By a worker: a website that begins anew tells everything again.
std::optional<TebexStore::WebNews> TebexStore::ReadNews(const std::string& text) {
  WebNews news;
  try {
    const auto answer = FromJson<tebex::WebQueueEnvelope>(text);
    news.last = answer.last;
    for (const JsonValue& each : answer.events) {
      if (each.IsNull()) continue;
      const auto event = std::make_shared<WebEvent>();
      event->unreadable = ReadEntry<tebex::WebQueueEvent>(each, "seq", &tebex::WebQueueEvent::seq, *event);
      if (!event->unreadable.empty() && news.unreadable.empty())
        news.unreadable = Format("{0}: {1}", event->seq, event->unreadable);
      news.events.push_back(event);
    }
  } catch (const JsonError&) {
    return std::nullopt;
  }
  std::ranges::stable_sort(news.events, {}, [](const auto& each) { return each->seq; });
  return news;
}

// A number, so that an operator can change it.
TebexStore::TebexStore()
    : webCursor_("tebex/web_cursor.txt", {[](const std::string& text) { return ParseInt64(text).value(); },
                                          [](const int64_t& cursor) { return std::to_string(cursor); }}) {}

Routine TebexStore::PollWebQueue() {
  const auto asking =
      AskWeb("GET", Format("{0}?after={1}", config_.webQueueUrl, *webCursor_), {}, config_.webQueueKey);
  const HttpAnswer answer = co_await asking;
  const auto understanding = InBackground(
      [isGood = answer.IsGood(), text = answer.body] { return isGood ? ReadNews(text) : std::nullopt; });
  auto reply = co_await understanding;
  if (!reply) {
    ++webFailures_;
    if (webFailures_ != 3 && webFailures_ % 360 != 0) co_return;
    const std::string fault = Format(
        "Siteden satış kuyruğuna ulaşılamıyor ({0}. deneme, HTTP {1}). Siteden alınan coin'ler bekliyor.",
        webFailures_, answer.status);
    LogWarning("[Tebex] {} {}", fault, answer.error);
    ServerAuditLog::Signal("tebex.web_queue", 0, "", fault, AuditSeverity::Warn,
                           TrailData({{"http", answer.status}}));
    co_return;
  }
  webFailures_ = 0;
  if (reply->last < *webCursor_) {
    LogWarning("[Tebex] Web kuyruğu sıfırlanmış (son {} < imleç {}), baştan okunuyor.", reply->last,
               *webCursor_);
    webAppliedAhead_.clear();
    refundsHeardAt_.clear();
    MoveWebCursor(0);
    webQueueAt_ = kLongAgo;
    co_return;
  }

  if (reply->unreadable != std::exchange(webUnreadable_, reply->unreadable) && !webUnreadable_.empty()) {
    ServerAuditLog::Signal("tebex.web_queue", 0, "",
                           Format("Sitenin bir satışı okunamadı ({0}). Coin'i bekliyor.", webUnreadable_),
                           AuditSeverity::Alert);
  }
  WebEvents& events = reply->events;
  std::erase_if(events, [this](const auto& each) { return each->seq <= *webCursor_; });

  // Captains side by side, what concerns one of them in order. What cannot be done now waits with all that
  // follows for him, and holds up nobody else.
  std::set<int32_t> waiting;
  std::set<std::string> waitingSales;
  for (size_t done = 0; done < kMostPerPoll;) {
    std::map<int32_t, WebEvents> next;
    std::map<std::string, int32_t> buyers;  // by sale
    bool isAnyUnreadable = false;
    size_t count = done;
    for (const auto& each : events) {
      isAnyUnreadable |= !each->unreadable.empty();
      // What cannot be read may be the sale that is refunded later.
      if (isAnyUnreadable && each->kind != "grant") continue;
      if (webAppliedAhead_.contains(each->seq)) continue;
      if (waiting.contains(each->acc) || waitingSales.contains(each->txn) || ComesTooEarly(*each)) {
        waitingSales.insert(each->txn);
        NoteWaiting(*each);
        continue;
      }
      // One sale for two captains is one after the other: the second finds what the first has had.
      if (buyers.try_emplace(each->txn, each->acc).first->second != each->acc) continue;
      next[each->acc].push_back(each);
      if (++count == kMostPerPoll) break;
    }
    if (next.empty()) co_return;
    std::vector<Routine> applying;
    for (const auto& [account, his] : next) applying.push_back(ApplyInOrder(his));
    co_await Finish(applying);

    for (const auto& [account, his] : next) {
      for (const auto& each : his) {
        if (!each->isDoneWith) {
          waiting.insert(account);
          waitingSales.insert(each->txn);
          NoteWaiting(*each);
          break;
        }
        webAppliedAhead_.insert(each->seq);
        if (each->kind == "revoke") Program::Current().preferences.Delete(WaitingKey(*each));
        ++done;
      }
    }
    const auto isOpen = [this](const auto& each) { return !webAppliedAhead_.contains(each->seq); };
    const auto firstOpen = std::ranges::find_if(events, isOpen);
    if (firstOpen != events.begin()) MoveWebCursor((*std::prev(firstOpen))->seq);
    events.erase(events.begin(), firstOpen);
  }
  webQueueAt_ = kLongAgo;
}

void TebexStore::MoveWebCursor(int64_t seq) {
  webCursor_.Change([&](int64_t& cursor) { cursor = seq; });
  webAppliedAhead_.erase(webAppliedAhead_.begin(), webAppliedAhead_.upper_bound(seq));
  refundsHeardAt_.erase(refundsHeardAt_.begin(), refundsHeardAt_.upper_bound(seq));
}

// A refund may be heard of before the payment. Its coins would come afterwards and stay, so the web store
// first has to say which of the captain's baskets are paid.
bool TebexStore::ComesTooEarly(WebEvent& event) {
  constexpr double kPatience = 3600;
  if (event.kind != "revoke" || event.via != "game") return false;
  const double heardAt = refundsHeardAt_.try_emplace(event.seq, Now()).first->second;
  event.silentBaskets.clear();
  bool waits = false;
  for (const Pending& each : pending_->items) {
    Followed& followed = followed_[each.ident];
    if (each.accountId != event.acc || followed.unpaidAt >= heardAt) continue;
    followed.nextLook = kLongAgo;
    // About some old baskets no store will ever say anything, and where there is none any more, nobody asks.
    const bool isSilent =
        !config_.HasStore() || (followed.silentSince && Now() - *followed.silentSince >= kPatience);
    if (isSilent && Clock::UnixNow() - each.createdUnix >= kExpireSeconds)
      event.silentBaskets.push_back(each.ident);
    else
      waits = true;
  }
  return waits;
}

std::string TebexStore::WaitingKey(const WebEvent& event) {
  return Format("Tebex_RefundWaits_{0}_{1}", event.txn, event.item);
}

// The server restarts each day, so the preferences know since when.
void TebexStore::NoteWaiting(const WebEvent& event) {
  constexpr int64_t kDay = 24 * 3600;
  if (event.kind != "revoke" || !IsOne(event)) return;
  Preferences& preferences = Program::Current().preferences;
  const std::string key = WaitingKey(event);
  const auto since = ParseInt64(preferences.GetText(key));
  if (!since) return preferences.SetText(key, std::to_string(Clock::UnixNow()));
  if (Clock::UnixNow() - *since < kDay || !refundsTold_.insert(key).second) return;
  ServerAuditLog::Signal(
      "tebex.web_revoke_waits", std::max(event.acc, 0), event.name,
      Format("İade (Tebex işlemi {0}) bir günden uzun süredir bekliyor. Coin kendiliğinden "
             "geri alınacak: elle DÜŞME.",
             event.txn),
      AuditSeverity::Alert, TrailData({{"txn", event.txn}, {"item", event.item}}));
}

Routine TebexStore::ApplyInOrder(WebEvents events) {
  for (const auto& each : events) {
    co_await ApplyWebEvent(each);
    if (!each->isDoneWith) co_return;
  }
}

Routine TebexStore::ApplyWebEvent(std::shared_ptr<WebEvent> event) {
  event->isDoneWith = !IsOne(*event);
  if (event->isDoneWith) co_return;
  event->qty = std::clamp(event->qty, 1, 1000);

  const std::string line = Format("{0}_{1}_", event->txn, event->item);
  const Path folder = Folder() / "web", own = folder / (line + event->kind + ".json");
  const auto looking = InBackground([&files = Program::Current().files, folder, own, line] {
    return Markers{ReadMarker(files, own), ReadMarker(files, folder / (line + "grant.json")),
                   ReadMarker(files, folder / (line + "revoke.json"))};
  });
  const Markers markers = co_await looking;
  event->isDoneWith = markers.own.has_value();
  // Also when tebex.json has gone since the website said it.
  if (event->isDoneWith || !config_.HasWebQueue()) co_return;

  const TebexPackageConfig* package = config_.Find(event->pkg);
  int64_t worth = package ? SaturatingMultiply<int64_t>(package->TotalCoins(), event->qty) : 0;
  const int64_t takenBack = markers.revoke ? markers.revoke->coins : 0;
  // What was sold in the game was given by its basket.
  const bool wasGiven = event->via == "game" || (markers.grant && markers.grant->granted);
  const bool isRevoke = event->kind == "revoke";
  // The package may be worth more by now, and the rest of his coins are his own.
  if (isRevoke && markers.grant && markers.grant->granted) worth = std::min(worth, markers.grant->coins);
  const int64_t coins = event->kind == "regrant" ? takenBack : isRevoke && !wasGiven ? 0 : worth;
  std::optional<int64_t> moved;
  if (event->acc > 0 && coins > 0) {
    const auto deed = std::make_shared<CoinDeed>(CoinDeed{
        event->acc, "sale " + line + event->kind, [account = event->acc, coins, isRevoke, txn = event->txn] {
          return isRevoke ? TakeCoins(account, coins, "Tebex " + txn)
                          : GiveCoins(account, coins, "Tebex " + txn);
        }});
    co_await CarryOut(*this, deed);
    if (!deed->isDone) co_return;
    moved = deed->coins;
  }

  const SaleMarker marker{event->acc, moved.value_or(0), moved.has_value(), Clock::UnixNow()};
  const auto writing = WriteMarker(own, ToJson(marker));
  try {
    co_await writing;
  } catch (const std::exception& error) {
    LogError("[Tebex] Web işareti yazılamadı ({}): {}", own.filename().string(), error.what());
    co_return;
  }
  event->isDoneWith = true;
  if (event->kind == "regrant" && !moved) co_return;
  const Report report = ReportOf(*event, worth, moved, wasGiven);
  ServerAuditLog::Log(report.kind, report.severity, std::max(event->acc, 0), event->name, report.message,
                      "system",
                      TrailData({{"txn", event->txn},
                                 {"item", event->item},
                                 {"kind", event->kind},
                                 {"package", event->pkg},
                                 {"qty", event->qty},
                                 {"coins", worth},
                                 {"name", event->name},
                                 {"via", event->via}}));
  if (event->kind == "grant" && moved) Thank(event->acc, *moved);
  for (const std::string& basket : event->silentBaskets) {
    ServerAuditLog::Signal(
        "tebex.basket_silent", event->acc, event->name,
        Format("İade işlendi (Tebex işlemi {0}), ama mağaza bu kaptanın {1} sepeti için yanıt vermiyor: hâlâ "
               "ödenebilir, ya da iade edilen odur ve coin'i hiç gelmedi. Mağazadan bak.",
               event->txn, basket),
        AuditSeverity::Alert, TrailData({{"basket", basket}, {"txn", event->txn}}));
  }
}
