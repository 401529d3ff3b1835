#include "common/windows/ServerNotice.h"

#include "common/Captain.h"
#include "common/windows/RewardMessageUI.h"
#include "net/Network.h"

void ServerNotice::ToAll(std::string text) {
  Network::Current().SendToAll(ServerNotice{std::move(text)});
}

void ServerNotice::ToObservers(const NetworkIdentity& object, std::string text) {
  const ServerNotice notice{std::move(text)};
  for (const Observer& observer : object.observers()) Network::Current().SendTo(*observer.connection, notice);
}

void ServerNotice::ToOwner(const NetworkIdentity& ship, std::string text) {
  if (Connection* client = ship.owner()) Network::Current().SendTo(*client, ServerNotice{std::move(text)});
}

void ServerNotice::ToCaptain(int32_t accountId, std::string text) {
  if (const Captain captain = Captain::AtSea(accountId)) ToOwner(*captain.ship, std::move(text));
}

void ServerNotice::Listen() {
  Network::Current().OnMessageFromServer<ServerNotice>(
      [](const ServerNotice& notice) { RewardMessageUI::Notify(notice.text); });
}
