// The server's relay of the chat: who reads a line, by channel, guild or whisper. It trusts who calls it.
#pragma once

#include "net/NetworkComponent.h"

class ChatNetworkManager : public NetworkComponent {
 public:
  // Null where there is no sea.
  static ChatNetworkManager* Instance();

  // Turkish, with one of the game's texts or a packed pair: each client shows it in its player's language.
  void ServerBroadcastSystemMessage(std::string message);
  // How many of the account's last lines were taken back.
  int32_t ServerDeleteRecentMessages(int32_t accountId, int32_t count);
};
