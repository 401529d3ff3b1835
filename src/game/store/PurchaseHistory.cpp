#include "game/store/PurchaseHistory.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Json.h"
#include "base/Text.h"
#include "common/saving/PurchaseLog.h"

namespace {

constexpr int kDays = 31;           // as far back as the trail is searched
constexpr int64_t kLongest = 5000;  // milliseconds from one event of a purchase to the next
constexpr size_t kManyOpen = 64, kMostGot = 40;

uint32_t Fnv1a(std::string_view text) {
  uint32_t hash = 2166136261;
  ForEachUtf16Unit(text, [&](auto unit) { hash = (hash ^ unit) * 16777619; });
  return hash;
}

}  // namespace

std::vector<std::string> PurchaseHistory::Find(ServerAuditLog& trail, int64_t untilUnixMs) {
  const auto has = [](std::string_view line, std::string_view text) { return line.find(text) != line.npos; };
  PurchaseHistory history;
  trail.ScanChronological(
      kDays,
      [&](std::string_view line) {
        return (has(line, R"("src":"vip_market")") || has(line, R"("src":"market")")) &&
               (has(line, R"("kind":"item.gain")") || has(line, R"("kind":"money.)"));
      },
      [&](const ServerAuditLog::Entry& entry) {
        if (entry.unixMs < untilUnixMs) history.Add(entry);
      });
  return history.Finish();
}

void PurchaseHistory::Add(const ServerAuditLog::Entry& entry) {
  const auto data = [&](std::string_view name) {
    return ServerAuditLog::ExtractDataString(entry.dataJson, name);
  };
  const std::string source = data("src"), detail = data("det");
  if (entry.accountId < 1 || (source != "market" && source != "vip_market")) return;
  // The sum of many purchases names only the last of them.
  if (entry.dataJson.find(R"("repeats":)") != std::string::npos) return;
  if (open_.size() > kManyOpen) {
    for (auto each = open_.begin(); each != open_.end();)
      each = entry.unixMs - each->second.last > kLongest ? Close(each) : std::next(each);
  }
  const std::string key = fmt::format("{}|{}|{}", entry.accountId, source, detail);
  const auto found = open_.find(key);
  const bool isMoney = entry.kind.starts_with("money.");
  const std::string unit = entry.unit.empty() ? "gold" : entry.unit;
  if (isMoney && entry.delta < 0) {
    if (found != open_.end()) Close(found);
    open_[key] = {.at = entry.unixMs,
                  .last = entry.unixMs,
                  .account = entry.accountId,
                  .name = entry.playerName,
                  .source = source,
                  .detail = detail,
                  .currency = unit,
                  .price = -entry.delta};
    return;
  }
  if (found == open_.end() || entry.unixMs - found->second.last > kLongest || entry.delta < 1) return;
  Purchase& purchase = found->second;
  purchase.last = entry.unixMs;
  if (!isMoney)
    purchase.got.push_back(PurchaseLog::GotJson(unit, data("id"), data("nm"), entry.delta));
  else if (entry.dataJson.find(R"("refund":true)") != std::string::npos)
    purchase.isRefunded = true;
  else
    purchase.got.push_back(PurchaseLog::GotJson(unit, unit,
                                                unit == "gold"    ? "Altın"
                                                : unit == "pearl" ? "İnci"
                                                : unit == "coin"  ? "Coin"
                                                                  : unit,
                                                entry.delta));
}

PurchaseHistory::Open::iterator PurchaseHistory::Close(Open::iterator purchase) {
  const Purchase& done = purchase->second;
  if (!done.isRefunded) {
    found_.push_back(fmt::format(
        R"({{"key":"h-{}-{}-{:08x}","t":{},"acc":{},"name":{},"market":"{}","item":{},"paid":[{{"cur":{},"n":{}}}],"got":[{}]}})",
        done.at, done.account, Fnv1a(done.detail), done.at, done.account, JsonString(done.name),
        done.source == "vip_market" ? "vip" : "market", JsonString(done.detail), JsonString(done.currency),
        done.price,
        fmt::join(done.got.begin(),
                  done.got.begin() + static_cast<ptrdiff_t>(std::min(done.got.size(), kMostGot)), ",")));
  }
  return open_.erase(purchase);
}

std::vector<std::string> PurchaseHistory::Finish() {
  for (auto each = open_.begin(); each != open_.end();) each = Close(each);
  return std::move(found_);
}
