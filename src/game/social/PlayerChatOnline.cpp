#include "game/social/PlayerChatOnline.h"

#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/TrailData.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"
#include "game/accounts/ClientLoginData.h"
#include "game/social/ChatHistory.h"
#include "game/social/ChatNetworkManager.h"
#include "game/social/ChatProfanityFilter.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/staff/AdminSystem.h"
#include "net/Connection.h"

namespace {

bool IsWhisper(std::string_view line) {
  return EqualIgnoreCase(line.substr(0, line.find(' ')), "/w");
}

}  // namespace

Event<const PlayerChatOnline&>& PlayerChatOnline::LineReceived() {
  static const ProgramLocal<Event<const PlayerChatOnline&>> received;
  return *received;
}

Event<const std::string&>& PlayerChatOnline::LineReturned() {
  static const ProgramLocal<Event<const std::string&>> returned;
  return *returned;
}

// ---- Who this is

void PlayerChatOnline::OnServerStart() {
  staff_ = Sibling<AdminSystem>();
  guild_ = Sibling<PlayerGuildOnline>();
}

bool PlayerChatOnline::HearsChat() const {
  return connection() && connection()->IsLoginGateOpen();
}

bool PlayerChatOnline::IsStaff() const {
  return staff_ && staff_->IsModerator();
}

int32_t PlayerChatOnline::GuildId() const {
  return guild_ ? guild_->guildId.Get() : 0;
}

ChatSender PlayerChatOnline::Sender() const {
  const Captain captain = Captain::Of(object());
  ChatSender sender{.name = captain.name, .accountId = captain.account};
  if (guild_) sender.guildTag = guild_->guildTag;
  if (staff_) sender.role = staff_->role;
  return sender;
}

// ---- The captain writes

void PlayerChatOnline::SendChatMessage(std::string message, int32_t channel) {
  if (IsOwner()) ToServer<&PlayerChatOnline::CmdSendChat>(std::move(message), channel);
}

void PlayerChatOnline::CmdSendChat(std::string message, int32_t channel) {
  if (channel < 0 || channel >= ChatChannel::Count || IsBlank(message)) return;
  if (!ServerAllowChat())
    return Refuse(message, "<color=#FF5555>Çok hızlı yazıyorsun, biraz yavaşla.</color>");
  LineReceived().Raise(*this);

  const std::string oneLine = OneLine(message);
  const std::string text(Utf16Prefix(Trim(oneLine), MaxMessageLength));
  if (text.empty()) return;
  const bool isWhisper = IsWhisper(text);
  if (text.starts_with('/') && !isWhisper) {
    if (IsStaff()) return TryHandleModerationCommand(text);
    return ServerSystemMessageToMe("<color=#FF5555>Bu komutu kullanma yetkin yok.</color>");
  }
  const ChatSender sender = Sender();
  if (const auto mute = Punishments::IsMutedAccount(sender.accountId); mute && !IsStaff())
    return ToOwner<&PlayerChatOnline::TargetStillMuted>(*mute);
  if (ChatProfanityFilter::Current().ContainsBannedWord(text)) {
    LogChat("chat.blocked", text, channel, AuditSeverity::Notice);
    return Refuse(text, "<color=#FF5555>Mesajın uygunsuz/küfürlü kelime içerdiği için gönderilmedi.</color>");
  }
  const int32_t guildId = channel == ChatChannel::Guild ? GuildId() : 0;
  const bool isHeard = isWhisper || channel != ChatChannel::Guild || guildId > 0;
  if (!isHeard) return;
  LogChat(isWhisper ? "chat.whisper" : "chat.say", text, channel);
  if (isWhisper) return Whisper(std::string_view(text).substr(std::min<size_t>(text.size(), 3)));
  if (channel != ChatChannel::Guild) saidAt_ = Clock::Current().UnscaledTime();
  if (auto* relay = ChatNetworkManager::Instance()) relay->ServerSendChat(sender, text, channel, guildId);
}

void PlayerChatOnline::Refuse(std::string_view line, std::string why) {
  ServerSystemMessageToMe(std::move(why));
  ReturnLine(line);
}

void PlayerChatOnline::ReturnLine(std::string_view line) {
  ToOwner<&PlayerChatOnline::TargetTakeBackLine>(std::string(Utf16Prefix(line, MaxMessageLength)));
}

bool PlayerChatOnline::ServerAllowChat() {
  const double now = Clock::Current().UnscaledTime();
  tokens_ = std::min(ChatBurstTokens, tokens_ + (now - tokensAt_) * ChatTokensPerSecond);
  tokensAt_ = now;
  if (tokens_ >= 1) {
    tokens_ -= 1;
    return true;
  }
  constexpr double kLogPause = 10;
  if (now > throttleLoggedAt_ + kLogPause) {
    throttleLoggedAt_ = now;
    const Captain captain = Captain::Of(object());
    ServerAuditLog::Signal("chat.throttled", captain.account, captain.name, "Sohbet sel sınırına takıldı.");
  }
  return false;
}

void PlayerChatOnline::LogChat(std::string_view kind, std::string_view message, int32_t channel,
                               AuditSeverity severity) const {
  ActivityLog::Event(this, kind, Format("[{0}] {1}", channel, message), severity,
                     TrailData({{"ch", channel}}));
}

void PlayerChatOnline::ServerSystemMessageToMe(std::string text) {
  ToOwner<&PlayerChatOnline::TargetChatSystemMessage>(std::move(text));
}

// ---- The captain reads

void PlayerChatOnline::OnOwnerStart() {
  ChatHistory::Current().BeginSession(ClientLoginData::Instance->accountId);
}

void PlayerChatOnline::TargetChatSystemMessage(std::string text) {
  ChatHistory::Current().AddSystemMessage(std::move(text));
}

void PlayerChatOnline::TargetStillMuted(Punishment mute) {
  const std::string by = IsBlank(mute.by) ? "-" : mute.by;
  ChatHistory::Current().AddSystemMessage(HudUi::Finished(
      "<color=#FF5555>" + L("ADMIN_YOU_ARE_MUTED_PREFIX", "Chat cezan devam ediyor.") + "</color>\n" +
      FormatOrRaw(L("CHAT_MUTE_REASON_LINE", "Sebep: {0}"), mute.ReasonText()) + "\n" +
      FormatOrRaw(L("CHAT_MUTE_BY_LINE", "Yetkili: {0}"), by) + "\n" +
      FormatOrRaw(L("CHAT_MUTE_ENDS_LINE", "Bitiş: {0}"), mute.EndText())));
}
