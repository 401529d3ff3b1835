#include "game/server/CorvaneNetworkManager.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Log.h"
#include "common/localization/LocalizationManager.h"
#include "common/operators/ConnectionIp.h"
#include "common/operators/LiveConfig.h"
#include "common/operators/StaffList.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/accounts/ClientLoginData.h"
#include "game/accounts/MobileSession.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/server/VersionAuthenticator.h"
#include "game/staff/StaffGate.h"

// ---- The end of a session

void CorvaneNetworkManager::ServerLogOut(Object& ship, const Connection* connection) {
  auto* player = ship.Get<PlayerIdentityOnline>();
  if (!player || !ServerUnregisterOnlineAccount(player->playerId, connection)) return;
  Events().loggedOut.Raise(ship);
  const int64_t seconds = ActivityLog::SessionEnded(player->playerId);
  std::string data = Format("{{\"sec\":{0}", seconds);
  if (const auto* wallet = ship.Get<PlayerWalletOnline>()) {
    data += Format(",\"gold\":{0},\"pearl\":{1},\"coin\":{2}", wallet->gold.Get(), wallet->pearl.Get(),
                   wallet->coin.Get());
  }
  ActivityLog::Event(player, "player.logout",
                     seconds < 0 ? "Oyundan çıktı." : Format("Oyundan çıktı ({0} dk oynadı).", seconds / 60),
                     AuditSeverity::Info, data + "}", player->playerId);
}

void CorvaneNetworkManager::OnServerDisconnect(Connection& connection) {
  if (!connection.player()) return;
  Object& ship = connection.player()->object();
  ServerLogOut(ship, &connection);
  auto* keeper = ship.Get<PlayerOfflineKeeper>();
  const auto* player = ship.Get<PlayerIdentityOnline>();
  // Nobody comes back to a ship that never signed in.
  if (!keeper || !player || !player->MaySave()) return ship.Destroy();
  if (keeper->isOffline) return;
  keeper->ServerBeginOfflineCountdown(offlineShipStaySeconds);
  if (const auto address = ConnectionIp::Normalize(connection.address())) MakeRoomAtSea(*keeper, *address);
}

void CorvaneNetworkManager::MakeRoomAtSea(PlayerOfflineKeeper& left, const std::string& address) {
  std::erase_if(leftAtSea_, [&left](const LeftShip& each) {
    return !each.keeper || !each.keeper->isOffline || each.keeper.Get() == &left;
  });
  leftAtSea_.push_back({left, address});
  auto tooMany = std::ranges::count(leftAtSea_, address, &LeftShip::address) - mostShipsLeftFromOneAddress;
  for (const LeftShip& each : leftAtSea_) {
    if (tooMany < 1) return;
    if (each.address != address || each.keeper->ServerIsInFight()) continue;
    each.keeper->ServerEndOfflineCountdown();
    --tooMany;
  }
}

PlayerIdentityOnline* CorvaneNetworkManager::ServerReturnToShip(int32_t accountId, Connection* connection) {
  if (!ServerGuard() || !connection) return nullptr;
  NetworkIdentity* ship = nullptr;
  Connection* before = GetOnlineConnection(accountId);
  if (before && before != connection) {
    ship = before->player();
    if (ship) {
      ship->object().Get<PlayerIdentityOnline>()->ToOwner<&PlayerIdentityOnline::TargetSignedInElsewhere>();
      Network::Current().RemoveOwner(*ship);
    }
    before->Disconnect();
  } else if (PlayerOfflineKeeper* kept = PlayerOfflineKeeper::ServerFindOfflineShip(accountId)) {
    kept->ServerCaptainIsBack();
    ship = &kept->identity();
  }
  if (!ship) return nullptr;
  auto* player = ship->object().Get<PlayerIdentityOnline>();
  // One whose account could not be loaded is on its way out.
  if (!player->MaySave()) {
    ship->object().Destroy();
    return nullptr;
  }
  connection->player()->object().Destroy();
  Network::Current().SpawnPlayer(*connection, ship->object());
  return player;
}

// ---- Reactions

void CorvaneNetworkManager::OnCreate() {
  Network::Current().staffGate = StaffGate::Run;
  if (!authenticator) authenticator = object().GetOrAdd<VersionAuthenticator>();
  sendRate = static_cast<float>(std::clamp(serverTickRate, 10, 120));
}

void CorvaneNetworkManager::OnFrame() {
  const bool isServer = Network::Current().IsServer();
  sendRate = static_cast<float>(isServer ? std::clamp(serverTickRate, 10, 120)
                                         : std::clamp(clientTickRate, 10, 240));
  if (!isServer) return;
  ServerAuditLog::Tick();
  // A server that nobody looks at needs no frame between two ticks.
  if (!Program::Current().showsInterface) Program::Current().frameRateLimit = sendRate;
}

void CorvaneNetworkManager::OnServerStart() {
  ServerAuditLog::Log("server.start", AuditSeverity::Notice, 0, "", "Sunucu başlatıldı.", "system");
  StaffList::Open(*this);
  LiveConfig::Open(*this);
  VersionAuthenticator::Open(*this);
}

void CorvaneNetworkManager::OnServerStop() {
  LogInfo("[Server] Ends as soon as everything is written");
  ServerAuditLog::Log("server.stop", AuditSeverity::Notice, 0, "", "Sunucu durduruldu.", "system");
  for (const auto& connection : Network::Current().connections()) {
    if (connection->player()) ServerLogOut(connection->player()->object(), connection.get());
  }
  ServerAuditLog::Current().Flush();
  StopAllRoutines();               // a host may begin again, and would follow each file twice
  NetworkManager::OnServerStop();  // each ship saves its last state
  PlayerSaveUtility::FlushAllAndWait(15s);
}

void CorvaneNetworkManager::OnClientStart() {
  wasInGame_ = false;
  ServerNotice::Listen();
}

void CorvaneNetworkManager::OnClientDisconnect() {
  // The login screen has to say something, and the server may have given a better reason.
  if (std::string& farewell = ClientLoginData::Instance->farewell; farewell.empty()) {
    MobileSession::OnClientDisconnected();
    farewell = wasInGame_ ? LocalizationManager::L("LOGIN_CONNECTION_LOST",
                                                   "Sunucuyla bağlantın koptu. Tekrar giriş yap.")
                          : LocalizationManager::L("LOGIN_SERVER_UNREACHABLE",
                                                   "Oyun sunucusuna ulaşılamadı. Biraz sonra tekrar dene.");
  }
  Scene& scene = Scene::Current();
  if (!Program::Current().IsQuitting() && scene.HasScene("Login")) scene.Load("Login");
}
