// Whom the console lets in: whoever comes from this machine and knows its token. Neither a page of another
// site in the operator's browser nor a guesser gets past it. After ten wrong tokens it hears no more of them
// for a minute; the right one always opens. For any thread.
#pragma once

#include <chrono>
#include <mutex>
#include <optional>

#include "engine/HttpServer.h"

class ServerAuditLog;

class ConsoleDoor {
 public:
  using Time = std::chrono::steady_clock::time_point;

  ConsoleDoor(std::string token, ServerAuditLog& audit) : token_(std::move(token)), audit_(audit) {}

  // The answer to a request that may not go on.
  std::optional<HttpAnswer> Refuse(const HttpServer::Request& request, Time now);

 private:
  static bool IsLocalHost(std::string_view host);
  bool IsLocked(Time now);
  void CountWrongToken(Time now);

  const std::string token_;
  ServerAuditLog& audit_;
  std::mutex gate_;
  int wrongTokens_ = 0;  // since the last good one
  Time lockedUntil_{};
};
