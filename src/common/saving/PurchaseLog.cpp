#include "common/saving/PurchaseLog.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Format.h"
#include "base/Json.h"
#include "base/OrderedMap.h"
#include "base/Random.h"
#include "base/Text.h"
#include "common/saving/ServerAuditLog.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"

namespace {

constexpr size_t kMostGot = 40;
constexpr size_t kLongestGoods = 64, kLongestPurchase = 120;

std::string ClippedJson(std::string_view text, size_t most) {
  return JsonString(Utf16Prefix(text, most));
}

}  // namespace

std::string PurchaseLog::GotJson(std::string_view type, std::string_view id, std::string_view name,
                                 int64_t amount) {
  return fmt::format(R"({{"type":{},"id":{},"nm":{},"n":{}}})", JsonString(type),
                     ClippedJson(id, kLongestGoods), ClippedJson(name, kLongestGoods), amount);
}

Event<const std::string&>& PurchaseLog::Recorded() {
  static const ProgramLocal<Event<const std::string&>> recorded;
  return *recorded;
}

void PurchaseLog::Record(int accountId, std::string_view playerName, std::string_view source,
                         std::string_view detail, const Spends& spends, const std::vector<std::string>& got) {
  const Program& program = Program::Current();
  const int64_t now = ToUnixMilliseconds(program.clock.UtcNow());
  const bool isVip = source == "vip_market";

  OrderedMap<std::string, int64_t> paid;
  for (const auto& [currency, amount] : spends) paid[currency] += amount;
  std::string paidJson, price;
  for (const auto& [currency, amount] : paid) {
    const std::string_view comma = price.empty() ? "" : ",";
    paidJson += fmt::format(R"({}{{"cur":{},"n":{}}})", comma, JsonString(currency), amount);
    price += Format("{0}{1}{2:N0} {3}", comma, price.empty() ? "" : " ", amount, currency);
  }
  const std::string data = fmt::format(
      R"({{"key":"p-{}-{}-{:06x}","t":{},"acc":{},"name":{},"market":"{}","item":{},"paid":[{}],"got":[{}]}})",
      now, accountId, program.random->Whole(0, 1 << 24), now, accountId, JsonString(playerName),
      isVip ? "vip" : "market", ClippedJson(detail, kLongestPurchase), paidJson,
      fmt::join(got.begin(), got.begin() + static_cast<ptrdiff_t>(std::min(got.size(), kMostGot)), ","));
  const std::string message =
      fmt::format("{}: {} · {}", isVip ? "VIP Market" : "Market", detail.empty() ? "?" : detail, price);
  ServerAuditLog::Log("market.purchase", isVip ? AuditSeverity::Notice : AuditSeverity::Info, accountId,
                      playerName, message, {}, data);
  Recorded().Raise(data);
}
