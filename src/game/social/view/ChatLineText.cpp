#include "game/social/view/ChatLineText.h"

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ServerTextTranslator.h"
#include "render/text/TextLayout.h"

namespace {

constexpr std::string_view kTagColor = "#FFD700", kSenderColor = "#4FC3F7", kModeratorColor = "#FF4444",
                           kAdminColor = "#FF9900", kWhisperColor = "#C85CFF";

std::string Colored(std::string_view color, std::string_view text) {
  return Format("<color={0}>{1}</color>", color, text);
}

std::string NameLink(const ChatSender& sender) {
  std::string text;
  if (sender.accountId > 0) text += Colored(kSenderColor, Format("{0}_", sender.accountId));
  std::string_view color = kSenderColor;
  if (sender.role == StaffRole::Admin) text += Colored(color = kAdminColor, "[ADMIN]") + " ";
  if (sender.role == StaffRole::Moderator) text += Colored(color = kModeratorColor, "[MOD]") + " ";
  if (!IsBlank(sender.guildTag)) text += Colored(kTagColor, WithoutTags("[" + sender.guildTag + "]")) + " ";
  return "<link=\"" + sender.name + "\">" + text + Colored(color, sender.name) + "</link>";
}

std::string Whispered(std::string_view key, std::string_view turkish, const ChatHistory::Line& line) {
  return Colored(kWhisperColor, FormatOrRaw(LocalizationManager::L(key, turkish), NameLink(line.sender))) +
         " " + WithoutTags(line.message);
}

}  // namespace

std::string ChatLineText(const ChatHistory::Line& line) {
  switch (line.kind) {
    case ChatHistory::Line::WhisperReceived:
      return Whispered("CHAT_WHISPER_RECEIVED", "{0} sana fısıldadı:", line);
    case ChatHistory::Line::WhisperSent:
      return Whispered("CHAT_WHISPER_SENT", "{0} oyuncusuna fısıldadın:", line);
    case ChatHistory::Line::System: {
      const std::string text = ServerTextTranslator::Translate(line.message);
      return line.color.empty() ? text : Colored(line.color, text);
    }
    default:
      return NameLink(line.sender) + ": " + WithoutTags(line.message);
  }
}
