#include "game/staff/Punishments.h"

#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/PlayerText.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Clock.h"
#include "game/social/ChatNetworkManager.h"
#include "game/staff/AdminSystem.h"

namespace {

constexpr std::string_view kNoReason = "Belirtilmedi";
constexpr size_t kLongestReason = 200;

struct Categories {
  std::string_view until, reason, by;
};
constexpr Categories kMute = {"StaffMuteUntil", "StaffMuteReason", "StaffMutedBy"};
constexpr Categories kBan = {"StaffBanUntil", "StaffBanReason", "StaffBannedBy"};

void Save(int32_t accountId, const Categories& categories, const Punishment& punishment) {
  PlayerSaveUtility::SaveLong(accountId, categories.until, punishment.until);
  PlayerSaveUtility::SaveString(accountId, categories.reason, punishment.reason);
  PlayerSaveUtility::SaveString(accountId, categories.by, punishment.by);
  PlayerSaveUtility::Flush(accountId);
}

// Lifting what nobody has leaves no file behind.
void Lift(int32_t accountId, const Categories& categories) {
  if (PlayerSaveUtility::LoadLong(accountId, categories.until) != 0) Save(accountId, categories, {});
}

// One that is over stays in the file: the clock may be wrong, and right again in a moment.
std::optional<Punishment> Load(int32_t accountId, const Categories& categories) {
  const int64_t until = PlayerSaveUtility::LoadLong(accountId, categories.until);
  if (until != Punishment::ForGood && (until == 0 || until <= Clock::UnixNow())) return std::nullopt;
  return Punishment{until, PlayerSaveUtility::LoadString(accountId, categories.reason),
                    PlayerSaveUtility::LoadString(accountId, categories.by)};
}

Punishment Punish(int32_t accountId, const Categories& categories, int32_t minutes, std::string_view reason,
                  std::string_view by) {
  const Punishment punishment{minutes < 1 ? Punishment::ForGood : Clock::UnixNow() + int64_t{60} * minutes,
                              Punishments::CleanReason(reason), std::string(by)};
  Save(accountId, categories, punishment);
  return punishment;
}

void TellAll(std::string_view turkish, std::string_view english, int32_t accountId) {
  if (auto* chat = ChatNetworkManager::Instance())
    chat->ServerBroadcastSystemMessage(HudUi::Pack(turkish, english, {Captain::AtSea(accountId).name}));
}

}  // namespace

// ---- What the captain reads

std::string Punishment::EndText() const {
  if (until == ForGood) return L("ADMIN_PERMANENT", "Süresiz");
  return until < 1 ? "-" : FormatTime(FromUnixSeconds(until), "dd.MM.yyyy HH:mm", TimeZone::Machine());
}

std::string Punishment::ReasonText() const {
  return IsBlank(reason) || reason == kNoReason ? L("CHAT_REASON_NOT_SPECIFIED", kNoReason) : reason;
}

std::string Punishment::KickText() const {
  return "<color=#FF5555>" + L("ADMIN_YOU_WERE_KICKED_PREFIX", "Sunucudan çıkarıldın.") + "</color> " +
         FormatOrRaw(L("ADMIN_REASON_SUFFIX", "Sebep: {0}"), ReasonText());
}

std::string Punishment::MuteText() const {
  return "<color=#FF5555>" + L("ADMIN_YOU_ARE_MUTED_PREFIX", "Chat cezan devam ediyor.") + "</color> " +
         FormatOrRaw(L("ADMIN_MUTE_DETAILS", "Sebep: {0} | Yetkili: {1} | Bitiş: {2}"), ReasonText(),
                     IsBlank(by) ? "-" : by, EndText());
}

std::string Punishment::BanText() const {
  const std::string signature =
      IsBlank(by) || by == "-" ? "" : FormatOrRaw(L("ADMIN_BAN_CHAT_BY", " | Yetkili: {0}"), by);
  if (until == ForGood) {
    return FormatOrRaw(
        L("ADMIN_BAN_CHAT_PERMANENT", "<color=#FF5555>Süresiz yasaklandın.</color> Sebep: {0}{1}"),
        ReasonText(), signature);
  }
  return FormatOrRaw(
      L("ADMIN_BAN_CHAT_TEMP", "<color=#FF5555>{0} tarihine kadar yasaklısın.</color> Sebep: {1}{2}"),
      EndText(), ReasonText(), signature);
}

// ---- What holds

std::optional<Punishment> Punishments::IsMutedAccount(int32_t accountId) {
  return Load(accountId, kMute);
}

std::optional<Punishment> Punishments::IsAccountBanned(int32_t accountId) {
  return Load(accountId, kBan);
}

// ---- Punishing

std::string Punishments::CleanReason(std::string_view reason) {
  const std::string clean = PlayerText(reason, kLongestReason);
  return clean.empty() ? std::string(kNoReason) : clean;
}

Punishment Punishments::Mute(int32_t accountId, int32_t minutes, std::string_view reason,
                             std::string_view by) {
  const Punishment mute = Punish(accountId, kMute, std::max(minutes, 1), reason, by);
  if (auto* captain = AdminSystem::OfAccount(accountId))
    captain->ToOwner<&AdminSystem::TargetMuteNotice>(mute);
  return mute;
}

Punishment Punishments::Ban(int32_t accountId, int32_t minutes, std::string_view reason,
                            std::string_view by) {
  const Punishment ban = Punish(accountId, kBan, minutes, reason, by);
  if (auto* captain = AdminSystem::OfAccount(accountId)) {
    TellAll("<color=#FF5555>{0} yasaklandı!</color>", "<color=#FF5555>{0} was banned!</color>", accountId);
    captain->ToOwner<&AdminSystem::TargetBanNotice>(ban);
    captain->SetRole(StaffRole::Player);  // or he lifts the ban before he has to go
    captain->ServerDisconnectAfterDelay();
  }
  return ban;
}

void Punishments::Unmute(int32_t accountId) {
  Lift(accountId, kMute);
}

void Punishments::Unban(int32_t accountId) {
  Lift(accountId, kBan);
}

void Punishments::Kick(int32_t accountId, std::string_view reason) {
  auto* captain = AdminSystem::OfAccount(accountId);
  if (!captain) return;
  TellAll("<color=#FF5555>{0} oyundan atıldı!</color>", "<color=#FF5555>{0} was kicked!</color>", accountId);
  captain->ToOwner<&AdminSystem::TargetKickNotice>(Punishment{.reason = CleanReason(reason)});
  captain->ServerDisconnectAfterDelay();
}
