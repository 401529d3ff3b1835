#include "game/accounts/PlayerIdentityOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/localization/LocalizationManager.h"
#include "common/operators/ConnectionIp.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerModule.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/HttpClient.h"
#include "engine/Object.h"
#include "engine/Program.h"
#include "engine/Routine.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/CorvaneApiClient.h"
#include "game/accounts/PlayerNames.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/loadtest/LoadTestMode.h"
#include "game/server/CorvaneNetworkManager.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/staff/AdminSystem.h"

namespace {

std::string CleanName(std::string_view name) {
  return IsBlank(name) ? "Player" : std::string(Utf16Prefix(Trim(name), kLongestPlayerName));
}

}  // namespace

void PlayerIdentityOnline::OnOwnerStart() {
  if (playerId > 0) return;  // the captain is back on a ship that was still at sea
  const ClientLoginData& login = *ClientLoginData::Instance;
  ToServer<&PlayerIdentityOnline::CmdSetLoginInfo>(login.playerName, login.token);
}

void PlayerIdentityOnline::OnServerStart() {
  if (connection() && !connection()->IsHost()) ServerLoginTimeout();
}

Routine PlayerIdentityOnline::ServerLoginTimeout() {
  co_await RealSeconds{ServerLoginTimeoutSeconds + LoadTestMode::LoginLatencySeconds()};
  if (playerId < 1 && connection()) {
    ServerRejectLogin(Format("giriş zaman aşımı ({0} sn içinde tamamlanmadı)", ServerLoginTimeoutSeconds));
  }
}

void PlayerIdentityOnline::CmdSetLoginInfo(std::string requestedName, std::string token) {
  if (std::exchange(serverLoginHandled_, true)) {
    return ServerRejectLogin("tekrarlanan login denemesi (hesap degistirme girisimi)");
  }
  if (IsBlank(token)) {
    if (connection() && connection()->IsHost()) return ServerFinishLogin(requestedName, 1);
    return ServerRejectLogin("token eksik");
  }
  if (const auto bot = connection() ? LoadTestMode::TryParseBotToken(token, *connection()) : std::nullopt) {
    ServerFinishBotLogin(std::move(requestedName), *bot);
    return;
  }
  ServerVerifyTokenAndLogin(std::move(requestedName), std::move(token));
}

Routine PlayerIdentityOnline::ServerFinishBotLogin(std::string requestedName, int32_t accountId) {
  if (const double latency = LoadTestMode::LoginLatencySeconds(); latency > 0) co_await RealSeconds{latency};
  co_await PlayerSaveUtility::ReadAhead(accountId);
  if (connection()) ServerFinishLogin(requestedName, accountId);
}

Routine PlayerIdentityOnline::ServerVerifyTokenAndLogin(std::string requestedName, std::string token) {
  if (!CorvaneApiClient::IsValidSessionToken(token)) {
    ServerRejectLogin("token biçimi geçersiz");
    co_return;
  }
  const std::string headers = "Cookie: session=" + token + "\nAccept: application/json";
  const HttpAnswer answer = co_await Program::Current().http->Get(WebsiteAddress() + "/api/me", headers, 15s);
  if (!connection()) co_return;
  if (!answer.IsGood()) {
    if (!answer.error.empty())
      connection()->Warn("[PlayerIdentityOnline] {}: {}", WebsiteAddress(), answer.error);
    ServerRejectLogin(Format("token doğrulanamadı (HTTP {0})", answer.status));
    co_return;
  }
  const auto user = ServerParseVerifiedUser(answer.body);
  if (!user || user->id < 1) {
    ServerRejectLogin("oturum geçersiz ya da süresi dolmuş");
    co_return;
  }
  if (user->banned) {
    ServerRejectLogin("hesap sitede kısıtlı (ban)");
    co_return;
  }
  co_await PlayerSaveUtility::ReadAhead(user->id);
  // Nobody signs in under another captain's name: the client's word counts only where there is no other.
  const std::string& name = IsBlank(user->username) ? requestedName : user->username;
  if (connection()) ServerFinishLogin(name, user->id);
}

std::optional<UserDto> PlayerIdentityOnline::ServerParseVerifiedUser(const std::string& json) {
  try {
    return FromJson<MeWrapper>(json).user;
  } catch (const JsonError&) {
    return std::nullopt;
  }
}

void PlayerIdentityOnline::ServerRejectLogin(std::string_view reason) {
  ServerAuditLog::Signal("login.rejected", playerId, playerName.Get(),
                         "Giriş reddedildi: " + std::string(reason), AuditSeverity::Alert);
  if (!connection()) return;
  connection()->Warn("[PlayerIdentityOnline] Giriş reddedildi ({}) — connId={} adres={}", reason,
                     connection()->number(), connection()->address());
  ToOwner<&PlayerIdentityOnline::TargetLoginRejected>();
  connection()->Disconnect();
}

void PlayerIdentityOnline::TargetLoginRejected() {
  std::string& farewell = ClientLoginData::Instance->farewell;
  if (!farewell.empty()) return;  // he was told more
  farewell = LocalizationManager::L("LOGIN_REFUSED_BY_SERVER",
                                    "Sunucu girişini onaylamadı. Biraz sonra tekrar dene.");
}

void PlayerIdentityOnline::TargetSignedInElsewhere() {
  ClientLoginData::Instance->farewell =
      LocalizationManager::L("LOGIN_SIGNED_IN_ELSEWHERE", "Hesabına başka bir cihazdan giriş yapıldı.");
}

void PlayerIdentityOnline::ServerFinishLogin(std::string_view requestedName, int32_t verifiedAccountId) {
  if (!ServerGuard()) return;
  if (playerId != 0 && playerId != verifiedAccountId) {
    return ServerRejectLogin(
        Format("oturum baska hesaba tasinmaya calisildi ({0} -> {1})", playerId.Get(), verifiedAccountId));
  }
  const int32_t accountId = std::max(verifiedAccountId, 1);
  // A captain whose file cannot be read would start as a new one, and lose what is earned now.
  if (PlayerSaveUtility::IsWriteLocked(accountId)) {
    return ServerRejectLogin("hesabın kayıt dosyası okunamıyor, onarılması gerekiyor");
  }
  if (const auto ban = Punishments::IsAccountBanned(accountId)) {
    if (auto* staff = Sibling<AdminSystem>()) staff->ToOwner<&AdminSystem::TargetBanNotice>(*ban);
    return ServerRejectLogin("hesap yasaklı");
  }
  if (auto* before = CorvaneNetworkManager::ServerReturnToShip(accountId, connection()))
    return before->ServerWelcome();
  playerName = SanitizeLoginName(CleanName(requestedName), accountId);
  playerId = accountId;
  Captain::ServerTakesCommand(accountId, identity());
  auto* profile = Sibling<PlayerShipProfileOnline>();
  if (profile) profile->ServerApplyLoginInfo(playerName.Get(), accountId);
  ServerWelcome();
  if (auto* session = Sibling<PlayerSessionSaveOnline>()) session->ServerLoadSession();
  ServerLoadLoginDataStaggered(accountId);
}

void PlayerIdentityOnline::ServerWelcome() {
  const int32_t accountId = playerId;
  CorvaneNetworkManager::ServerRegisterOnlineAccount(accountId, connection());
  ConnectionIp::Remember(accountId, connection());
  CorvaneNetworkManager::Events().loggedIn.Raise(object());
  const auto address = ConnectionIp::Of(accountId, connection());
  const auto tag = address ? ConnectionIp::Tag(*address) : std::nullopt;
  ServerAuditLog::Log("player.login", AuditSeverity::Info, accountId, playerName.Get(),
                      tag ? "Oyuna giriş yaptı. · ip " + *tag : "Oyuna giriş yaptı.", "system",
                      tag ? "{\"ipTag\":" + JsonString(std::string_view(*tag)) + "}" : "");
  ActivityLog::SessionStarted(accountId);
  if (auto* staff = Sibling<AdminSystem>()) staff->ServerCheckAdmin();
  if (PlayerModule::AreAllLoaded(object())) ServerOpenGate();  // back on a ship that was still at sea
}

void PlayerIdentityOnline::ServerOpenGate() {
  if (!connection() || connection()->IsLoginGateOpen()) return;
  connection()->OpenLoginGate();
  CorvaneNetworkManager::Events().accountLoaded.Raise(object());
}

Routine PlayerIdentityOnline::ServerLoadLoginDataStaggered(int32_t accountId) {
  for (PlayerModule* module : object().GetAllBelow<PlayerModule>(Object::Which::All)) {
    try {
      module->ServerLoad(accountId);
    } catch (const std::exception& error) {
      LogError("[{}] accountId={} yüklenemedi: {}", module->TypeName(), accountId, error.what());
      // Whoever played on would lose what is earned for that part of the account.
      ServerRejectLogin(Format("hesabın bir bölümü yüklenemedi: {0}", module->TypeName()));
      CloseSaves();
      PlayerSaveUtility::ReleaseFromMemory(accountId);
      co_return;
    }
    co_await NextFrame{};
  }
  ServerOpenGate();
}
