// The one session manager of every process: rates, the version handshake, the registry of online accounts,
// and what happens when an account signs in twice or a client is lost.
#pragma once

#include "engine/Event.h"
#include "net/Network.h"

class PlayerIdentityOnline;

class CorvaneNetworkManager : public NetworkManager {
 public:
  float offlineShipStaySeconds = 600;
  int serverTickRate = 60;
  int clientTickRate = 120;

  // ---- Who is online: the connection on which each account signed in last
  static int OnlineAccountCount();
  static Connection* GetOnlineConnection(int32_t accountId);
  static bool IsAccountCurrentlyOnline(int32_t accountId) {
    return GetOnlineConnection(accountId) != nullptr;
  }
  static bool IsAccountOnlineOnOtherConnection(int32_t accountId, const Connection* connection);
  static void ServerRegisterOnlineAccount(int32_t accountId, Connection* connection);
  // True when this was the account's registered connection.
  static bool ServerUnregisterOnlineAccount(int32_t accountId, const Connection* connection);

  // A captain goes on with the ship that is still at sea, kept there or sailed from another device: in the
  // fight, with all that happens to it. The new ship is gone then. Null when there is no other.
  static PlayerIdentityOnline* ServerReturnToShip(int32_t accountId, Connection* connection);
  // The end of a session, told once: by the lost connection or by the clean logout before it.
  static void ServerLogOut(Object& ship, const Connection* connection);

  // For the features that follow their players: groups, friends, bounties, staff.
  struct SessionEvents {
    Event<PlayerIdentityOnline&> loggedIn;  // name and account are set, nothing is loaded yet
    // All that the account owns is on the ship, and the captain's commands run: once in each session.
    Event<PlayerIdentityOnline&> accountLoaded;
    Event<PlayerIdentityOnline&> loggedOut;  // before the last saves
    Event<int> onlineCountChanged;
  };
  static SessionEvents& Events();

  void OnCreate() override;
  void OnFrame() override;
  void OnServerStart() override;
  void OnServerStop() override;
  void OnServerDisconnect(Connection& connection) override;
  void OnClientStart() override;
  void OnClientConnect() override { wasInGame_ = true; }
  void OnClientDisconnect() override;

 private:
  bool wasInGame_ = false;
};
