// The server's relay of the chat: who reads a line, and which lines staff can take back. It trusts who calls
// it; what captains write comes through PlayerChatOnline.
//
// One networked object that server and clients have from their scene. On a client the lines go on to its
// ChatHistory.
#pragma once

#include <deque>
#include <string>
#include <vector>

#include "engine/Routine.h"
#include "game/social/ChatSender.h"
#include "net/NetworkComponent.h"

class ChatNetworkManager : public NetworkComponent {
 public:
  static constexpr size_t MaxTrackedMessages = 300;
  static constexpr double ActiveCodeAnnounceMinutes = 60;

  // Null where there is no sea.
  static ChatNetworkManager* Instance();

  // ---- Server
  // To everybody who is online, or to the members of one guild.
  void ServerSendChat(const ChatSender& sender, const std::string& message, int32_t channel,
                      int32_t guildId = 0);
  // Turkish, with one of the game's texts or a packed pair: each client shows it in its player's language.
  void ServerBroadcastSystemMessage(std::string message);
  // How many of the account's last lines were taken back.
  int32_t ServerDeleteRecentMessages(int32_t accountId, int32_t count);

  void OnServerStart() override;

  // ---- Clients
  void TargetReceiveChat(ChatSender sender, std::string message, int32_t channel, int64_t messageId);
  void RpcSystemMessageAll(std::string message);
  void RpcActiveCodes(std::string codes);
  void RpcDeleteMessages(std::vector<int64_t> messageIds);

 private:
  struct SentMessageRecord {
    int64_t id;
    int32_t accountId;
  };
  struct Line {
    int64_t id;
    ChatSender sender;
    std::string message;
    int32_t channel, guildId;
  };
  Routine Relay();
  void Send(const Line& line);
  void ServerAnnounceActiveCodes();

  std::deque<SentMessageRecord> recentMessages_;  // the oldest first
  int64_t lastMessageId_ = 0;
  std::deque<Line> waiting_;  // for the next frames
  Routine relay_;
};
