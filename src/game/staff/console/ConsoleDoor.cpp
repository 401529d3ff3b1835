#include "game/staff/console/ConsoleDoor.h"

#include "base/Crypto.h"
#include "base/Text.h"
#include "common/saving/ServerAuditLog.h"
#include "game/staff/console/ConsoleAnswers.h"

namespace {

constexpr int kMostWrongTokens = 10;
constexpr auto kLockout = 60s;

}  // namespace

std::optional<HttpAnswer> ConsoleDoor::Refuse(const HttpServer::Request& request, Time now) {
  // A site whose name points to this machine is still another site.
  if (!IsLocalHost(request.Header("Host"))) return PlainAnswer(403, "forbidden host");
  if (EqualIgnoreCase(request.method, "OPTIONS")) return PlainAnswer(403, "forbidden");
  if (!EqualIgnoreCase(request.method, "GET") && !EqualIgnoreCase(request.method, "POST"))
    return PlainAnswer(405, "method not allowed");
  if (!request.path.starts_with("/api/")) return std::nullopt;

  // Browsers say who asks. Other sites' questions count for nothing, or each of them could lock the door.
  const std::string site = request.Header("Sec-Fetch-Site");
  if (!site.empty() && site != "same-origin" && site != "none") return PlainAnswer(403, "forbidden");
  if (!EqualSecrets(request.Header("X-Console-Token"), token_)) {
    if (IsLocked(now)) {
      return ErrorAnswer(429, "Çok fazla hatalı deneme. Bir dakika bekle.",
                         "Too many wrong tokens. Wait a minute.");
    }
    CountWrongToken(now);
    return ErrorAnswer(401, "Jeton geçersiz.", "This token is not valid.");
  }
  const std::lock_guard lock(gate_);
  wrongTokens_ = 0;
  return std::nullopt;
}

bool ConsoleDoor::IsLocalHost(std::string_view host) {
  if (const size_t colon = host.rfind(':'); colon != host.npos && colon > 0) host = host.substr(0, colon);
  host = Trim(host);
  if (host.starts_with('[') && host.ends_with(']')) host = host.substr(1, host.size() - 2);
  return host == "127.0.0.1" || host == "::1" || EqualIgnoreCase(host, "localhost");
}

bool ConsoleDoor::IsLocked(Time now) {
  const std::lock_guard lock(gate_);
  return now < lockedUntil_;
}

void ConsoleDoor::CountWrongToken(Time now) {
  const std::lock_guard lock(gate_);
  const bool locks = ++wrongTokens_ >= kMostWrongTokens;
  if (locks) {
    wrongTokens_ = 0;
    lockedUntil_ = now + kLockout;
  }
  audit_.Record({.kind = locks ? "console.lockout" : "console.badtoken",
                 .severity = AuditSeverity::Alert,
                 .actor = "system",
                 .message = locks ? "Yönetim konsolu 60 sn kilitlendi (arka arkaya hatalı jeton)."
                                  : "Yönetim konsoluna hatalı jetonla erişim denemesi."});
}
