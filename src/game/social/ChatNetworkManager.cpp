#include "game/social/ChatNetworkManager.h"

#include <algorithm>

#include "base/Format.h"
#include "common/localization/LocalizationManager.h"
#include "engine/Scene.h"
#include "game/social/ChatHistory.h"
#include "game/social/PlayerChatOnline.h"
#include "game/store/PlayerRedeemOnline.h"

ChatNetworkManager* ChatNetworkManager::Instance() {
  return Scene::Current().First<ChatNetworkManager>();
}

// ---- Server

void ChatNetworkManager::OnServerStart() {
  constexpr double kInterval = 60 * ActiveCodeAnnounceMinutes;
  Every(kInterval, kInterval, [this] { ServerAnnounceActiveCodes(); });
}

void ChatNetworkManager::ServerSendChat(const ChatSender& sender, const std::string& message, int32_t channel,
                                        int32_t guildId) {
  recentMessages_.push_back({++lastMessageId_, sender.accountId});
  if (recentMessages_.size() > MaxTrackedMessages) recentMessages_.pop_front();
  waiting_.push_back({lastMessageId_, sender, message, channel, guildId});
  if (!relay_.IsRunning()) relay_ = Relay();
}

// A line leaves once for every captain: many that are written at the same moment would hold up all ships.
Routine ChatNetworkManager::Relay() {
  while (!waiting_.empty()) {
    for (size_t left = std::min(waiting_.size(), 4 + waiting_.size() / 60); left > 0; --left) {
      const Line line = std::move(waiting_.front());
      waiting_.pop_front();
      Send(line);
    }
    co_await NextFrame{};
  }
}

void ChatNetworkManager::Send(const Line& line) {
  std::vector<Connection*> staff, others;
  for (const auto* captain : Scene::Current().All<PlayerChatOnline>()) {
    if (!captain->HearsChat() || (line.channel == ChatChannel::Guild && captain->GuildId() != line.guildId))
      continue;
    (captain->IsStaff() ? staff : others).push_back(captain->connection());
  }
  ToConnections<&ChatNetworkManager::TargetReceiveChat>(staff, line.sender.AsSeenBy(true), line.message,
                                                        line.channel, line.id);
  ToConnections<&ChatNetworkManager::TargetReceiveChat>(others, line.sender.AsSeenBy(false), line.message,
                                                        line.channel, line.id);
}

void ChatNetworkManager::ServerBroadcastSystemMessage(std::string message) {
  ToObservers<&ChatNetworkManager::RpcSystemMessageAll>(std::move(message));
}

int32_t ChatNetworkManager::ServerDeleteRecentMessages(int32_t accountId, int32_t count) {
  std::vector<int64_t> ids;
  for (auto sent = recentMessages_.rbegin(); sent != recentMessages_.rend() && std::ssize(ids) < count;
       ++sent) {
    if (sent->accountId == accountId) ids.push_back(sent->id);
  }
  std::erase_if(waiting_, [&ids](const Line& line) { return std::ranges::count(ids, line.id) > 0; });
  const auto deleted = static_cast<int32_t>(ids.size());
  if (deleted > 0) ToObservers<&ChatNetworkManager::RpcDeleteMessages>(std::move(ids));
  return deleted;
}

void ChatNetworkManager::ServerAnnounceActiveCodes() {
  std::string codes;
  for (const std::string& code : PlayerRedeemOnline::ActiveCodes())
    codes += (codes.empty() ? "" : ", ") + code;
  if (!codes.empty()) ToObservers<&ChatNetworkManager::RpcActiveCodes>(std::move(codes));
}

// ---- Clients

void ChatNetworkManager::TargetReceiveChat(ChatSender sender, std::string message, int32_t channel,
                                           int64_t messageId) {
  ChatHistory::Current().AddMessage(std::move(sender), std::move(message), channel, messageId);
}

void ChatNetworkManager::RpcSystemMessageAll(std::string message) {
  ChatHistory::Current().AddSystemMessage(std::move(message));
}

void ChatNetworkManager::RpcActiveCodes(std::string codes) {
  ChatHistory::Current().AddSystemMessage(
      FormatOrRaw(LocalizationManager::L("CHAT_ACTIVE_CODES", "Oyundaki aktif kodlar: {0}"),
                  "<color=#FFD700>" + codes + "</color>"));
}

void ChatNetworkManager::RpcDeleteMessages(std::vector<int64_t> messageIds) {
  ChatHistory::Current().RemoveMessages(messageIds);
}
