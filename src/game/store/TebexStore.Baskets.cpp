// What follows a basket from the payment page to the coins.
#include <algorithm>
#include <cstdlib>

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Numbers.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "game/economy/Delivery.h"
#include "game/store/CoinDeed.h"
#include "game/store/TebexApi.h"
#include "game/store/TebexStore.h"
#include "game/website/AskWeb.h"

namespace {

constexpr size_t kMaxPollsPerLoop = 5;

// How long until the next look, by the basket's age.
double CheckIntervalAt(int64_t age) {
  return age < 900 ? 8 : age < 7200 ? 60 : 600;
}

struct Bought {
  int64_t coins = 0;
  std::string unknown;  // packages that tebex.json has no coins for
};

Bought CoinsFor(const TebexConfig& config, const tebex::BasketData& basket) {
  Bought bought;
  for (const auto& each : basket.packages) {
    if (!each) continue;
    const int64_t quantity = std::clamp(each->in_basket.quantity, 1, 1000);
    if (const TebexPackageConfig* package = config.Find(each->id))
      bought.coins = SaturatingAdd(bought.coins, SaturatingMultiply(package->TotalCoins(), quantity));
    else
      bought.unknown += (bought.unknown.empty() ? "" : ",") + std::to_string(each->id);
  }
  return bought;
}

struct GrantMarker {
  int32_t accountId = 0;
  int64_t coins = 0, unix = 0;
};
JSON_RECORD(GrantMarker, accountId, coins, unix)

}  // namespace

// ---- Those that may still be paid

void TebexStore::Forget(const Pending& basket) {
  pending_.Change([&](PendingFile& all) {
    std::erase_if(all.items, [&](const Pending& each) { return each.ident == basket.ident; });
  });
  followed_.erase(basket.ident);
}

// Captains take turns, or those who open pages and do not pay would keep the others waiting.
Routine TebexStore::PollBaskets() {
  const double now = Now();
  std::vector<Routine> looks;
  while (looks.size() < kMaxPollsPerLoop) {
    const Pending* next = nullptr;
    std::pair<int64_t, double> first;
    for (const Pending& each : pending_->items) {
      const std::pair turn(buyers_[each.accountId].turn, followed_[each.ident].nextLook);
      if (turn.second > now || (next && turn >= first)) continue;
      next = &each;
      first = turn;
    }
    if (!next) break;
    buyers_[next->accountId].turn = ++turns_;
    looks.push_back(Poll(*next));
  }
  co_await Finish(looks);
}

Routine TebexStore::Poll(Pending basket) {
  // The clock may be wrong for hours.
  constexpr double kSureAfter = 6 * 3600;
  const double now = Now();
  // Those of a day to come were opened while the clock was ahead.
  const int64_t age = std::abs(Clock::UnixNow() - basket.createdUnix);
  Followed& followed = followed_[basket.ident];
  followed.nextLook = now + CheckIntervalAt(age);
  if (age <= kExpireSeconds)
    followed.oldSince.reset();
  else if (!followed.oldSince)
    followed.oldSince = now;
  const bool isSurelyOld = followed.oldSince && now - *followed.oldSince >= kSureAfter;
  const auto asking = AskWeb("GET", StoreAddress() + "/baskets/" + basket.ident);
  const HttpAnswer answer = co_await asking;
  const auto reading = ReadAnswer<tebex::BasketEnvelope>(answer);
  const auto reply = co_await reading;
  constexpr int kNotFound = 404;
  const bool isKnown = reply && reply->data;
  const bool isAnswered = isKnown || answer.status == kNotFound;
  auto& silentSince = followed_[basket.ident].silentSince;
  silentSince = isAnswered ? std::nullopt : std::optional(silentSince.value_or(now));
  if (isKnown && reply->data->complete) {
    pollFailures_ = 0;
    co_await Deliver(basket, std::make_shared<const tebex::BasketData>(*reply->data));
    co_return;
  }
  if (isAnswered) followed_[basket.ident].unpaidAt = now;
  // Unless he has opened its page again meanwhile.
  const bool isLastLook = isSurelyOld && std::ranges::count(pending_->items, basket) > 0;
  if (isLastLook && isAnswered) {
    Forget(basket);
    const std::string data = TrailData({{"basket", basket.ident}});
    if (basket.packageId == 0) {
      ServerAuditLog::Signal(
          "tebex.dropped", basket.accountId, "",
          Format(
              "Sepet {0} geri yüklenen yedekten sonra ödenmişti, ama mağaza artık ödendiğini söylemiyor: "
              "coin'i VERİLMEDİ. Kaç olduğu, yedekten önceki veri klasöründe tebex/granted/{0}.json içinde. "
              "İade edilmediyse elle ver.",
              basket.ident),
          AuditSeverity::Alert, data);
    } else {
      ServerAuditLog::Signal(
          "tebex.dropped", basket.accountId, "",
          Format("Ödenmeyen sepet {0} artık izlenmiyor (paket {1}).", basket.ident, basket.packageId),
          AuditSeverity::Info, data);
    }
  }
  pollFailures_ = isKnown ? 0 : pollFailures_ + 1;
  if (pollFailures_ == 3 || (pollFailures_ > 0 && pollFailures_ % 100 == 0))
    LogWarning("[Tebex] Sepet sorgulanamadı ({}. kez): HTTP {}", pollFailures_, answer.status);
}

// ---- Those that are

Routine TebexStore::Deliver(Pending basket, std::shared_ptr<const tebex::BasketData> paid) {
  const Path marker = Folder() / "granted" / (basket.ident + ".json");
  const auto looking = InBackground([marker] { return std::filesystem::exists(marker); });
  if (co_await looking) {
    Forget(basket);
    ServerAuditLog::Signal(
        "tebex.recheck", basket.accountId, "",
        Format("Sepet {0} daha önce teslim edilmiş olarak işaretli; coin'in hesaba geçtiğini doğrula.",
               basket.ident),
        AuditSeverity::Warn, TrailData({{"basket", basket.ident}}));
    co_return;
  }

  const Bought bought = CoinsFor(config_, *paid);
  int64_t coins = 0;
  if (bought.coins > 0) {
    const auto deed = std::make_shared<CoinDeed>(CoinDeed{
        basket.accountId, "basket " + basket.ident,
        [account = basket.accountId, worth = bought.coins] { return GiveCoins(account, worth, "Tebex"); }});
    co_await CarryOut(*this, deed);
    if (!deed->isDone) co_return;
    coins = deed->coins;
  }
  const GrantMarker granted{basket.accountId, coins, Clock::UnixNow()};
  const auto writing = WriteMarker(marker, ToJson(granted));
  try {
    co_await writing;
  } catch (const std::exception& error) {
    LogError("[Tebex] Teslim işareti yazılamadı, sepet bekletiliyor: {}", error.what());
    co_return;
  }
  Forget(basket);

  const std::string data =
      TrailData({{"basket", basket.ident}, {"coins", coins}, {"unknownPackages", bought.unknown}});
  if (!bought.unknown.empty()) {
    ServerAuditLog::Signal("tebex.unmapped", basket.accountId, "",
                           Format("Ödenen sepette tebex.json'da eşlemesi olmayan paket var ({0}) — karşılığı "
                                  "VERİLMEDİ, elle teslim et.",
                                  bought.unknown),
                           AuditSeverity::Alert, data);
  }
  // As when the package was deleted there meanwhile.
  if (bought.coins < 1 && bought.unknown.empty()) {
    ServerAuditLog::Signal("tebex.unmapped", basket.accountId, "",
                           Format("Sepet {0} ödendi, ama mağaza içinde hiçbir paket göstermiyor — karşılığı "
                                  "VERİLMEDİ. Ne satıldığına mağazadan bak, elle teslim et.",
                                  basket.ident),
                           AuditSeverity::Alert, data);
  }
  if (coins < 1) co_return;
  ServerAuditLog::Log("tebex.grant", AuditSeverity::Notice, basket.accountId, "",
                      Format("{0} coin yüklendi (Tebex sepeti {1}{2}", coins, basket.ident,
                             FindOnlineWallet(basket.accountId) ? ")." : ", oyuncu çevrimdışı)."),
                      "system", data);
  Thank(basket.accountId, coins);
}
