// What a captain says: the way from his chat window to those who hear it, past the limit for floods, mutes
// and the banned words. A line that begins with "/w" is a whisper, and any other "/" an order of the staff.
#pragma once

#include <string>

#include "common/saving/ServerAuditLog.h"
#include "engine/Event.h"
#include "game/social/ChatSender.h"
#include "game/staff/Punishments.h"
#include "net/NetworkComponent.h"

class AdminSystem;
class PlayerGuildOnline;

class PlayerChatOnline : public NetworkComponent {
 public:
  static constexpr size_t MaxMessageLength = 250;  // UTF-16 units
  static constexpr double ChatBurstTokens = 4, ChatTokensPerSecond = 1;

  // Client: from the own ship.
  void SendChatMessage(std::string message, int32_t channel);
  // Client: a line that nobody has heard, for its writer to send again.
  static Event<const std::string&>& LineReturned();

  void CmdSendChat(std::string message, int32_t channel);

  // ---- Server
  // A line in this captain's chat, Turkish or packed.
  void ServerSystemMessageToMe(std::string text);
  bool HearsChat() const;
  bool IsStaff() const;
  int32_t GuildId() const;
  // A captain has written something that was not refused as a flood.
  static Event<const PlayerChatOnline&>& LineReceived();
  // "90m", "2h", "3d", or just minutes; 0 is for good. Whatever makes no sense gives the fallback.
  static int32_t ParseDurationMinutes(std::string_view text, int32_t fallback, bool allowsForGood);

  // ---- To the captain alone
  void TargetChatSystemMessage(std::string text);
  void TargetTakeBackLine(std::string line) { LineReturned().Raise(line); }
  void TargetStillMuted(Punishment mute);
  void TargetReceiveWhisper(ChatSender sender, std::string message);
  void TargetWhisperSent(std::string playerName, std::string message);
  void TargetWhisperFoundNobody(std::string playerName);

  void OnServerStart() override;
  void OnOwnerStart() override;
  bool IsForOwnerOnly() const override { return true; }

 private:
  bool ServerAllowChat();
  void Refuse(std::string_view line, std::string why);
  void ReturnLine(std::string_view line);
  void LogChat(std::string_view kind, std::string_view message, int32_t channel,
               AuditSeverity severity = AuditSeverity::Info) const;
  ChatSender Sender() const;

  void Whisper(std::string_view nameAndMessage);
  // Of several captains of one name his friend, else who is in his group or guild, else whom he answers: the
  // last who has whispered to him, or who has written to all last. Null when there is none.
  PlayerChatOnline* WhomIsMeant(const std::vector<PlayerChatOnline*>& called) const;

  // On the same ship. With every line the relay asks for those of all captains.
  const AdminSystem* staff_ = nullptr;
  const PlayerGuildOnline* guild_ = nullptr;

  // Of the staff.
  void TryHandleModerationCommand(std::string_view line);

  int32_t whisperer_ = 0;  // the account that has whispered to him last
  double saidAt_ = 0;      // unscaled time of his last line that all could read
  double tokens_ = ChatBurstTokens;
  double tokensAt_ = 0, throttleLoggedAt_ = -1e9;  // unscaled time
};

// Nobody writes so fast.
template <>
inline constexpr CommandRule kCommandRule<&PlayerChatOnline::CmdSendChat> = {.perSecond = 10};
