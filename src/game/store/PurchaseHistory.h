// Purchases in the game's markets as the trail tells of them: first money goes, then goods come, within some
// seconds and for the same thing. For the time before PurchaseLog had a listener.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/saving/ServerAuditLog.h"

class PurchaseHistory {
 public:
  // Until that moment, as PurchaseLog writes them. For a worker: the trail is long.
  static std::vector<std::string> Find(ServerAuditLog& trail, int64_t untilUnixMs);

  // The oldest first.
  void Add(const ServerAuditLog::Entry& entry);
  std::vector<std::string> Finish();

 private:
  struct Purchase {
    int64_t at = 0, last = 0;  // Unix milliseconds
    int32_t account = 0;
    std::string name, source, detail;
    std::string currency;
    int64_t price = 0;
    std::vector<std::string> got;
    bool isRefunded = false;
  };
  using Open = std::map<std::string, Purchase>;
  Open::iterator Close(Open::iterator purchase);

  Open open_;
  std::vector<std::string> found_;
};
