// One finished purchase of a market as one record: what was paid, what was received. It goes to the audit log
// and, through an event, to the website. ActivityLog makes them when a market's context ends.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Event.h"

class PurchaseLog {
 public:
  using Spends = std::vector<std::pair<std::string, int64_t>>;  // currency, amount

  // `source` is "market" or "vip_market", `detail` what was bought.
  static void Record(int accountId, std::string_view playerName, std::string_view source,
                     std::string_view detail, const Spends& spends, const std::vector<std::string>& got);
  // Each record as a JSON object.
  static Event<const std::string&>& Recorded();
  static std::string GotJson(std::string_view type, std::string_view id, std::string_view name,
                             int64_t amount);
};
