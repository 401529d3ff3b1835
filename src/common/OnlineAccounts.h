// Who is online, and who comes and goes. Server only:
//
//   OnlineAccounts::Events().accountLoaded.Subscribe(*this, [this](Object& ship) { Greet(ship); });
#pragma once

#include <cstdint>

#include "engine/Event.h"

class Connection;
class Object;

class OnlineAccounts {
 public:
  static int OnlineAccountCount();
  // Of those with numbers above that one.
  static int OnlineAccountsAbove(int32_t accountId);
  // The one on which the account signed in last.
  static Connection* GetOnlineConnection(int32_t accountId);
  static bool IsAccountCurrentlyOnline(int32_t accountId) {
    return GetOnlineConnection(accountId) != nullptr;
  }
  static bool IsAccountOnlineOnOtherConnection(int32_t accountId, const Connection* connection);
  static void ServerRegisterOnlineAccount(int32_t accountId, Connection* connection);
  // True when this was the account's registered connection.
  static bool ServerUnregisterOnlineAccount(int32_t accountId, const Connection* connection);

  // For the features that follow their players, who are told of the captain's ship.
  struct SessionEvents {
    Event<Object&> loggedIn;  // name and account are set, nothing is loaded yet
    // All that the account owns is on the ship, and the captain's commands run: once in each session.
    Event<Object&> accountLoaded;
    Event<Object&> loggedOut;  // before the last saves
    Event<int> onlineCountChanged;
  };
  static SessionEvents& Events();
};
