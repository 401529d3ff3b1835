// The one session manager of every process: rates, the version handshake, and what happens when an account
// signs in twice or a client is lost. Features that only follow their players include OnlineAccounts.
#pragma once

#include <string>
#include <vector>

#include "common/OnlineAccounts.h"
#include "net/Network.h"

class PlayerIdentityOnline;
class PlayerOfflineKeeper;

class CorvaneNetworkManager : public NetworkManager, public OnlineAccounts {
 public:
  float offlineShipStaySeconds = 600;
  // Of more than that the oldest goes early, so that no stranger fills the sea with ships that nobody steers.
  int mostShipsLeftFromOneAddress = 50;
  int serverTickRate = 60;
  int clientTickRate = 120;

  // A captain goes on with the ship that is still at sea, kept there or sailed from another device: in the
  // fight, with all that happens to it. The new ship is gone then. Null when there is no other.
  static PlayerIdentityOnline* ServerReturnToShip(int32_t accountId, Connection* connection);
  // The end of a session, told once: by the lost connection or by the clean logout before it.
  static void ServerLogOut(Object& ship, const Connection* connection);

  void OnCreate() override;
  void OnFrame() override;
  void OnServerStart() override;
  void OnServerStop() override;
  void OnServerDisconnect(Connection& connection) override;
  void OnClientStart() override;
  void OnClientConnect() override { wasInGame_ = true; }
  void OnClientDisconnect() override;

 private:
  void MakeRoomAtSea(PlayerOfflineKeeper& left, const std::string& address);

  struct LeftShip {
    Ref<PlayerOfflineKeeper> keeper;
    std::string address;
  };
  std::vector<LeftShip> leftAtSea_;  // the oldest first
  bool wasInGame_ = false;
};
