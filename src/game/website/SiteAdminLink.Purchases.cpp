// The website's record of every purchase in the game's markets.
#include <algorithm>

#include "engine/Clock.h"
#include "game/store/CoinDeed.h"
#include "game/store/PurchaseHistory.h"
#include "game/website/SiteAdminLink.h"

namespace {

constexpr size_t kPurchasesAtOnce = 300, kMostPurchases = 50'000;

}  // namespace

// The newest stay when there are too many.
void SiteAdminLink::KeepPurchases(Purchases more) {
  if (more.empty()) return;
  purchases_.Change([&](Purchases& all) {
    all.insert(all.end(), more.begin(), more.end());
    if (all.size() > kMostPurchases) all.erase(all.begin(), all.end() - kMostPurchases);
  });
}

void SiteAdminLink::OnQuit() {
  KeepPurchases(std::exchange(fresh_, {}));
}

Routine SiteAdminLink::TellPurchases(Next next) {
  constexpr double kInterval = 5, kWhenMore = 0.5, kAfterFailure = 30;
  *next = Now() + (purchases_->empty() ? kLook : kInterval);
  if (purchases_->empty()) co_return;
  const Purchases batch(
      purchases_->begin(),
      purchases_->begin() + static_cast<ptrdiff_t>(std::min(purchases_->size(), kPurchasesAtOnce)));
  std::string text;
  for (const auto& each : batch) text.append(text.empty() ? "" : ",").append(*each);
  const auto telling = Ask("POST", "purchases", "{\"purchases\":[" + text + "]}");
  if (!IsAccepted("purchases", co_await telling)) {
    *next = Now() + kAfterFailure;
    co_return;
  }
  purchases_.Change([&](Purchases& all) {
    // Still the oldest, unless they have gone meanwhile for want of room.
    const auto last = std::ranges::find(all, batch.back());
    if (last != all.end()) all.erase(all.begin(), last + 1);
  });
  if (!purchases_->empty()) *next = Now() + kWhenMore;
}

// Once in a season: what was bought before there was a link, as far as the trail still knows.
Routine SiteAdminLink::FindOldPurchases() {
  constexpr double kFirst = 20;
  co_await RealSeconds{kFirst};
  const Path marker = Marker("purchases_backfill");
  const auto searching = InBackground([marker, &trail = ServerAuditLog::Current(), until = *linkedSince_] {
    Purchases found;
    if (std::filesystem::exists(marker)) return std::pair(true, found);
    for (std::string& each : PurchaseHistory::Find(trail, until))
      found.push_back(std::make_shared<std::string>(std::move(each)));
    return std::pair(false, found);
  });
  try {
    const auto [isDone, found] = co_await searching;
    if (isDone) co_return;
    KeepPurchases(found);
    LogInfo("[SiteAdminLink] Geçmiş satın almalar siteye aktarılmak üzere sıraya alındı: {}", found.size());
    const auto isThere = std::make_shared<bool>(false);
    co_await WaitForDisk(*this, Folder() / "purchases_pending.jsonl", isThere);
    if (!*isThere) co_return;
    const auto marking = WriteMarker(marker, ToIso8601(Clock::Current().UtcNow()));
    co_await marking;
  } catch (const std::exception& error) {
    LogWarning("[SiteAdminLink] Satın alma geçmişi okunamadı: {}", error.what());
  }
}
