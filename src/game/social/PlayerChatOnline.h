// What a captain says: the way from his chat window to the relay, past the limit for floods, mutes and the
// filter.
#pragma once

#include "net/NetworkComponent.h"

class PlayerChatOnline : public NetworkComponent {
 public:
  // Client, from the own ship.
  void SendChatMessage(std::string message, int32_t channel);

  void CmdSendChat(std::string message, int32_t channel);
  void TargetChatSystemMessage(std::string text);

  // A line in this captain's chat.
  void ServerSystemMessageToMe(std::string text);
  // Server: a captain has written something that was not refused as a flood.
  static Event<PlayerChatOnline&>& LineReceived();
};
