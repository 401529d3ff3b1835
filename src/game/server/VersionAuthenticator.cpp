#include "game/server/VersionAuthenticator.h"

#include <algorithm>
#include <functional>

#include "base/Text.h"
#include "common/operators/LiveFile.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Settings.h"
#include "game/server/VersionGate.h"

namespace {

const ProgramLocal<std::string> lowest;  // that the operator's file names
const ProgramLocal<std::string> fingerprint;

std::string_view Higher(std::string_view a, std::string_view b) {
  return VersionGate::ParseOrZero(a) >= VersionGate::ParseOrZero(b) ? a : b;
}

// Of a stranger. Operators search the log by commands, and take what they find for the server's own words.
std::string Harmless(std::string_view text) {
  std::string kept(Utf16Prefix(text, 40));
  const auto isHarmless = [](char each) { return each == '.' || each == '-' || IsLetterOrDigit(each); };
  std::ranges::replace_if(kept, std::not_fn(isHarmless), '?');
  return kept;
}

}  // namespace

const std::string& VersionAuthenticator::ProtocolFingerprint() {
  if (fingerprint->empty()) *fingerprint = Network::Current().Fingerprint();
  return *fingerprint;
}

// ---- Server

void VersionAuthenticator::Open(Component& server) {
  const std::string path = Program::Current().settings.Text("minClientVersionFile");
  if (path.empty()) return;
  const auto take = [path](const std::optional<std::string>& text) {
    *lowest = Trim(text.value_or(""));
    if (VersionGate::TryParse(*lowest)) return;
    const std::string fault = text ? fmt::format("geçersiz ('{}')", *lowest) : "yok";
    lowest->clear();
    LogError("[VersionAuthenticator] {} {}, sunucu sürümü {} kullanılıyor.", path, fault,
             VersionGate::OwnVersion);
  };
  const auto refuse = [](const std::string& fault, bool) {
    LogError("[VersionAuthenticator] en düşük sürüm dosyası okunamadı: {}", fault);
  };
  LiveFile::Follow(server, {.path = path, .take = take, .refuse = refuse, .hasCopy = false});
}

std::string VersionAuthenticator::ServerMinVersion() {
  return lowest->empty() ? std::string(VersionGate::OwnVersion) : *lowest;
}

void VersionAuthenticator::OnServerAuthenticate(Connection& connection) {
  Network& network = Network::Current();
  if (connection.IsHost()) return network.Accept(connection);
  network.OnMessageFromClient<VersionHelloMessage>(
      [this](Connection& sender, VersionHelloMessage hello) { OnHello(sender, hello); },
      Network::When::BeforeAccepted);
  pending_[connection] = Clock::Current().RealTime() + serverTimeoutSeconds;
}

void VersionAuthenticator::OnFrame() {
  const double now = Clock::Current().RealTime();
  std::erase_if(pending_, [now](const auto& entry) {
    const auto& [connection, deadline] = entry;
    if (!connection) return true;
    if (now < deadline) return false;
    connection->Warn("[VersionAuthenticator] connId={} adres={} sürüm bildirmedi, kapatılıyor.",
                     connection->number(), connection->address());
    connection->Disconnect();
    return true;
  });
}

void VersionAuthenticator::OnHello(Connection& connection, const VersionHelloMessage& hello) {
  if (pending_.erase(connection) == 0) return;
  const std::string minimum = ServerMinVersion();
  const std::string_view own = VersionGate::OwnVersion, highest = Higher(minimum, own);
  const auto version = VersionGate::TryParse(hello.version);
  std::optional<std::string> reason;
  if (!version)
    reason = "sürüm okunamadı";
  else if (*version < VersionGate::ParseOrZero(minimum) || *version > VersionGate::ParseOrZero(highest)) {
    reason = *version < VersionGate::ParseOrZero(own) ? "eski sürüm" : "farklı sürüm";
  } else if (hello.protocol != ProtocolFingerprint()) {
    reason = "ağ protokolü uyuşmuyor";
  }
  Network& network = Network::Current();
  if (!reason) {
    network.SendTo(connection, VersionResultMessage{true, minimum, std::nullopt});
    return network.Accept(connection);
  }
  connection.Warn(
      "[VersionAuthenticator] Reddedildi ({}) connId={} adres={} istemci={} protokol={} gerekli={}", *reason,
      connection.number(), connection.address(), Harmless(hello.version), Harmless(hello.protocol), minimum);
  network.SendTo(connection, VersionResultMessage{false, std::string(highest), reason});
  network.Reject(connection);
}

// ---- Client

void VersionAuthenticator::OnClientAuthenticate() {
  VersionGate::Clear();
  Network& network = Network::Current();
  network.OnMessageFromServer<VersionResultMessage>(
      [this](VersionResultMessage result) { OnResult(result); });
  network.SendToServer(VersionHelloMessage{std::string(VersionGate::OwnVersion), ProtocolFingerprint()});
}

void VersionAuthenticator::OnResult(const VersionResultMessage& result) {
  if (result.accepted) return;
  LogWarning("[VersionAuthenticator] Sunucu sürümü reddetti: {}, gerekli {}, bu istemci {}",
             result.reason.value_or(""), result.requiredVersion, VersionGate::OwnVersion);
  VersionGate::MarkUpdateRequired(result.requiredVersion);
}
