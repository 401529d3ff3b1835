/*
 * Weighs what an ended server saved against two witnesses: its audit trail and the balances that
 * captains saw. The trail is read first, in order, into one list for each account and currency.
 * Each list is then continued with what the captain saw after it, and the saved amount is searched
 * for there. How long before the end that amount was last current is the loss, which must stay
 * within kMostLostMs.
 */
#include "Balances.h"

#include <algorithm>
#include <cstdio>
#include <limits>

#include "base/Json.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Program.h"
#include "game/economy/AuctionManager.h"

namespace {

constexpr int64_t kNever = std::numeric_limits<int64_t>::max();

struct MoneyData {
  int64_t bal = 0;
};
JSON_RECORD(MoneyData, bal)

struct Trail {
  std::vector<SeenBalance> balances;
  int64_t firstBefore = 0;  // what the latest server began with
  bool isFirstKnown = false;
};

// How long before the end it was there for the last time.
int64_t LostMs(const std::vector<SeenBalance>& balances, int64_t amount, int64_t endMs) {
  // Walks back from the newest balance; `until` is when the next one took its place. With the end
  // at 10000, and 100 since 0, then 50 since 9000, the amount 100 gives 1000, 50 gives 0, and 70
  // gives kNever.
  int64_t least = kNever, until = endMs;
  for (auto balance = balances.rbegin(); balance != balances.rend(); until = (balance++)->sinceMs) {
    if (balance->amount == amount) least = std::min(least, std::max<int64_t>(endMs - until, 0));
  }
  return least;
}

bool HasBid(const AuctionManager::Bids& bids, int32_t account, int64_t gold) {
  return std::ranges::any_of(bids.slots, [&](const AuctionManager::Lot& lot) {
    return lot.bidderAccountId == account && lot.currentBid == gold;
  });
}

std::string CategoryOf(std::string currency) {
  currency[0] = static_cast<char>(currency[0] - 'a' + 'A');
  return "Wallet_" + currency;
}

}  // namespace

BalanceCheck CheckBalances(const Path& data, const SeenBalances& seen, int64_t endMs,
                           const BalanceCheck* before) {
  Program program({.dataFolder = data, .showsInterface = false});
  const Program::Use use(program);
  BalanceCheck check;
  std::map<std::pair<int32_t, std::string>, Trail> trails;
  int64_t lastId = 0;
  ServerAuditLog::Current().ScanChronological(
      2, [](std::string_view line) { return line.find("\"money.") != line.npos; },
      [&](const ServerAuditLog::Entry& entry) {
        // Deeds and first balances are to be those of the latest server alone, so both begin anew.
        if (entry.id < lastId) {  // another server
          check.deeds.clear();
          for (auto& [key, trail] : trails) trail.isFirstKnown = false;
        }
        lastId = entry.id;
        ++check.deeds[ServerAuditLog::ExtractDataString(entry.dataJson, "src")];
        Trail& trail = trails[{entry.accountId, entry.unit}];
        const int64_t now = FromJson<MoneyData>(entry.dataJson).bal;
        // Only an account's first change under this server counts: 70 after a delta of -30 means
        // that it began with 100.
        if (!std::exchange(trail.isFirstKnown, true)) trail.firstBefore = now - entry.delta;
        trail.balances.push_back({entry.unixMs, now});
      });
  const auto bids = FromJson<AuctionManager::Bids>(ReadFile(data / "auction.json").value_or("{}"));
  for (const auto& [key, balances] : seen) {
    const int64_t saved = PlayerSaveUtility::LoadLong(key.first, CategoryOf(key.second));
    check.saved[key] = saved;
    const Trail& trail = trails[key];
    // The trail's last lines may be lost as well: from there on its captain is the witness.
    std::vector<SeenBalance> known = trail.balances;
    auto next = balances.begin();
    if (!known.empty()) {
      // Joins the two at the latest sighting of the trail's last amount: a trail that ends with 50
      // and sightings of 100, 50 and 80 add only the 80. If that amount was not seen, nothing is
      // added.
      const auto same =
          std::ranges::find(balances.rbegin(), balances.rend(), known.back().amount, &SeenBalance::amount);
      next = same == balances.rend() ? balances.end() : same.base();
    }
    known.insert(known.end(), next, balances.end());
    // A bid or a duel's stake is saved at once, perhaps before anybody hears of it.
    const int64_t gone = known.back().amount - saved;
    const bool isStaked = gone > 0 && PlayerSaveUtility::LoadLong(key.first, "DuelEscrow") == gone;
    // The missing gold is accounted for by the escrow or the bid, so the saved amount is made the
    // newest balance and the loss becomes 0.
    if (key.second == "gold" && (isStaked || HasBid(bids, key.first, gone))) known.push_back({endMs, saved});
    const int64_t lost = LostMs(known, saved, endMs);
    // The trail must not end too early either: its last amount has to be current until 2 s before
    // the end.
    const bool isTrailWhole = trail.balances.empty() ||
                              LostMs(known, trail.balances.back().amount, endMs) <= BalanceCheck::kMostLostMs;
    // Without an earlier check, or without a change under the latest server, there is nothing to
    // compare.
    const bool wentOn = !before || !trail.isFirstKnown || trail.firstBefore == before->saved.at(key);
    // Greater losses, kNever among them, are counted as wrong and would spoil the maximum.
    if (lost <= BalanceCheck::kMostLostMs) check.mostLostMs = std::max(check.mostLostMs, lost);
    if (lost <= BalanceCheck::kMostLostMs && isTrailWhole && wentOn) continue;
    // All are counted, but only the first five are printed.
    if (++check.wrong > 5) continue;
    std::printf("account %d has %lld %s; the trail ends with %lld, its captain saw %lld\n", key.first,
                static_cast<long long>(saved), key.second.c_str(),
                static_cast<long long>(trail.balances.empty() ? 0 : trail.balances.back().amount),
                static_cast<long long>(balances.back().amount));
  }
  return check;
}

void BalanceCheck::Print(const char* when) const {
  std::printf("%s: %zu balances, %d differ by more than the last 2 s; at most %.2f s were lost\n", when,
              saved.size(), wrong, static_cast<double>(mostLostMs) / 1000);
  std::printf("  money changed hands");
  for (const auto& [source, count] : deeds) std::printf("  %s %d", source.c_str(), count);
  std::puts("");
  std::fflush(stdout);
}
