#include "game/social/ChatNetworkManager.h"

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

  std::vector<Connection*> staff, others;
  for (const auto* captain : Scene::Current().All<PlayerChatOnline>()) {
    if (!captain->HearsChat() || (channel == ChatChannel::Guild && captain->GuildId() != guildId)) continue;
    (captain->IsStaff() ? staff : others).push_back(captain->connection());
  }
  ToConnections<&ChatNetworkManager::TargetReceiveChat>(staff, sender.AsSeenBy(true), message, channel,
                                                        lastMessageId_);
  ToConnections<&ChatNetworkManager::TargetReceiveChat>(others, sender.AsSeenBy(false), message, channel,
                                                        lastMessageId_);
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
