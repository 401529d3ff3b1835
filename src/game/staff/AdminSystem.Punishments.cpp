#include <algorithm>

#include "base/Text.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/windows/RewardMessageUI.h"
#include "game/accounts/ClientLoginData.h"
#include "game/social/ChatHistory.h"
#include "game/social/ChatNetworkManager.h"
#include "game/staff/AdminSystem.h"
#include "net/Connection.h"

namespace {

// For the notices and the login screen, which colour the whole line.
std::string InOneColor(std::string_view text) {
  return ReplaceAll(ReplaceAll(text, "<color=#FF5555>", ""), "</color>", "");
}

void TellWhyTheGameEnds(std::string_view text) {
  ClientLoginData::Instance->farewell = InOneColor(text);
  RewardMessageUI::Notify(HudUi::Finished(InOneColor(text)));
}

}  // namespace

// ---- The staff's commands

void AdminSystem::CmdAdminKick(int32_t targetAccountId, std::string reason) {
  const AdminSystem* captain = OfAccount(targetAccountId);
  if (!captain || !captain->connection()) return Answer("Oyuncu online değil veya bulunamadı.");
  Answer(Format("{0} oyundan atıldı. Sebep: {1}", Captain::Of(captain->object()).name,
                Punishments::CleanReason(reason)));
  Punishments::Kick(targetAccountId, reason);
}

void AdminSystem::CmdAdminMute(int32_t targetAccountId, int32_t minutes, std::string reason) {
  minutes = std::clamp(minutes, 1, Punishments::LongestMinutes);
  ChangeCaptain(targetAccountId, [=, this] {
    const Punishment mute = Punishments::Mute(targetAccountId, minutes, reason, GetAdminDisplayName());
    return Format("Account {0} {1} dakika susturuldu. Bitiş: {2}", targetAccountId, minutes, mute.EndText());
  });
}

void AdminSystem::CmdAdminUnmute(int32_t targetAccountId) {
  ChangeAccount(targetAccountId, [=] {
    Punishments::Unmute(targetAccountId);
    return Format("Account {0} mute kaldırıldı.", targetAccountId);
  });
}

void AdminSystem::CmdAdminBan(int32_t targetAccountId, int32_t minutes, std::string reason) {
  if (StaffList::IsDefaultAdmin(targetAccountId)) return Answer("Ana admin banlanamaz.");
  minutes = std::clamp(minutes, 0, Punishments::LongestMinutes);
  ChangeCaptain(targetAccountId, [=, this] {
    const Punishment ban = Punishments::Ban(targetAccountId, minutes, reason, GetAdminDisplayName());
    if (ban.until == Punishment::ForGood) return Format("Account {0} süresiz banlandı.", targetAccountId);
    return Format("Account {0} {1} dakika banlandı. Bitiş: {2}", targetAccountId, minutes, ban.EndText());
  });
}

void AdminSystem::CmdAdminUnban(int32_t targetAccountId) {
  ChangeAccount(targetAccountId, [=] {
    Punishments::Unban(targetAccountId);
    return Format("Account {0} ban kaldırıldı.", targetAccountId);
  });
}

void AdminSystem::CmdAdminDeleteRecentMessages(int32_t targetAccountId, int32_t count) {
  constexpr int32_t kMost = 50;
  auto* chat = ChatNetworkManager::Instance();
  const int32_t deleted =
      chat ? chat->ServerDeleteRecentMessages(targetAccountId, std::clamp(count, 1, kMost)) : 0;
  Answer(deleted > 0 ? Format("Account {0} kullanıcısının son {1} mesajı silindi.", targetAccountId, deleted)
                     : Format("Account {0} için silinecek yakın zamanlı mesaj bulunamadı.", targetAccountId));
}

// ---- The punished captain

void AdminSystem::ServerDisconnectAfterDelay() {
  After(1.25, [client = Ref(connection())] {
    if (client) client->Disconnect();
  });
}

void AdminSystem::TargetKickNotice(Punishment kick) {
  ChatHistory::Current().AddSystemMessage(HudUi::Finished(kick.KickText()));
  TellWhyTheGameEnds(kick.KickText());
}

void AdminSystem::TargetMuteNotice(Punishment mute) {
  ChatHistory::Current().AddSystemMessage(HudUi::Finished(mute.MuteText()));
  RewardMessageUI::Notify(HudUi::Finished(InOneColor(mute.MuteText())));
}

void AdminSystem::TargetBanNotice(Punishment ban) {
  ChatHistory::Current().ShowBanLockScreen(HudUi::Finished(ban.BanText()));
  TellWhyTheGameEnds(ban.BanText());
}
