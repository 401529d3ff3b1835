/*
 * Keeps, for each running program, which connection each signed-in account uses, and holds the
 * events of sessions. An account has one entry: signing in again replaces the connection, and only
 * the connection that is registered can remove the entry. Both changes raise onlineCountChanged
 * after the table is updated, so subscribers who ask for the count get the new one.
 */
#include "common/OnlineAccounts.h"

#include <iterator>
#include <map>

#include "engine/ProgramLocal.h"
#include "net/Network.h"

namespace {

const ProgramLocal<std::map<int32_t, Ref<Connection>>> onlineByAccountId;
const ProgramLocal<OnlineAccounts::SessionEvents> sessionEvents;

}  // namespace

OnlineAccounts::SessionEvents& OnlineAccounts::Events() {
  return *sessionEvents;
}

int OnlineAccounts::OnlineAccountCount() {
  return static_cast<int>(onlineByAccountId->size());
}

int OnlineAccounts::OnlineAccountsAbove(int32_t accountId) {
  // The map is ordered by account number and upper_bound leaves out the account itself: with 3, 5
  // and 9 online, 5 gives 1. The entries are counted one by one.
  return static_cast<int>(std::distance(onlineByAccountId->upper_bound(accountId), onlineByAccountId->end()));
}

Connection* OnlineAccounts::GetOnlineConnection(int32_t accountId) {
  const auto found = onlineByAccountId->find(accountId);
  return found == onlineByAccountId->end() ? nullptr : found->second.Get();
}

bool OnlineAccounts::IsAccountOnlineOnOtherConnection(int32_t accountId, const Connection* connection) {
  const Connection* registered = GetOnlineConnection(accountId);
  // An account without a live connection gives false, and so does one registered on this very
  // connection.
  return registered && registered != connection;
}

void OnlineAccounts::ServerRegisterOnlineAccount(int32_t accountId, Connection* connection) {
  if (!ServerGuard() || accountId < 1 || !connection) return;
  (*onlineByAccountId)[accountId] = connection;
  // Raised also when a second sign-in only replaced the connection, so the number may be the same
  // as before.
  Events().onlineCountChanged.Raise(OnlineAccountCount());
}

bool OnlineAccounts::ServerUnregisterOnlineAccount(int32_t accountId, const Connection* connection) {
  const auto found = onlineByAccountId->find(accountId);
  // When an account has moved to a new connection, the old one closes later and ends up here. Its
  // id no longer matches, so the new session stays registered and the caller gets false.
  if (!connection || found == onlineByAccountId->end() || found->second.id() != connection->id())
    return false;
  onlineByAccountId->erase(found);
  Events().onlineCountChanged.Raise(OnlineAccountCount());
  return true;
}
