#include "game/progression/PlayerLoginBonusOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/LoginBonusDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/SavedText.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ServerNotice.h"
#include "common/windows/UIAudioManager.h"
#include "engine/Object.h"
#include "engine/ProgramLocal.h"
#include "game/progression/CaptainsDay.h"
#include "game/progression/RewardUtil.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/server/ServerRestartManager.h"
#include "net/Network.h"

namespace {

constexpr std::string_view kLastMonths = "LoginBonus_LastMonths";

const LoginBonusDefinition& Calendar() {
  return ContentOf<LoginBonusDefinition>();
}

}  // namespace

int32_t PlayerLoginBonusOnline::StageSize() {
  return std::max(1, Calendar().loginsPerStage);
}

int32_t PlayerLoginBonusOnline::ClaimableStages() const {
  return std::max(0, totalLogins / StageSize() - stagesClaimed);
}

// ---- Saving

void PlayerLoginBonusOnline::Load(int32_t accountId) {
  monthKey = PlayerSaveUtility::LoadString(accountId, "LoginBonus_Month");
  monthLogins = PlayerSaveUtility::LoadInt(accountId, "LoginBonus_MonthLogins");
  lastMonths_.clear();
  for (const auto& [month, logins] : SavedText::Pairs(PlayerSaveUtility::LoadString(accountId, kLastMonths)))
    lastMonths_[month] = ParseInt(logins).value_or(0);
  totalLogins = PlayerSaveUtility::LoadInt(accountId, "LoginBonus_Total");
  stagesClaimed = PlayerSaveUtility::LoadInt(accountId, "LoginBonus_StagesClaimed");
  lastDayKey = PlayerSaveUtility::LoadString(accountId, "LoginBonus_LastDay");
  pendingDays_ = PlayerSaveUtility::LoadString(accountId, "LoginBonus_PendingDays");
}

void PlayerLoginBonusOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveString(accountId, "LoginBonus_Month", monthKey.Get());
  PlayerSaveUtility::SaveInt(accountId, "LoginBonus_MonthLogins", monthLogins);
  PlayerSaveUtility::SaveString(accountId, kLastMonths, SavedText::OfPairs(lastMonths_));
  PlayerSaveUtility::SaveInt(accountId, "LoginBonus_Total", totalLogins);
  PlayerSaveUtility::SaveInt(accountId, "LoginBonus_StagesClaimed", stagesClaimed);
  PlayerSaveUtility::SaveString(accountId, "LoginBonus_LastDay", lastDayKey.Get());
  PlayerSaveUtility::SaveString(accountId, "LoginBonus_PendingDays", pendingDays_);
}

// ---- Days

Routine PlayerLoginBonusOnline::CountDays() {
  const Until isAboard{[this] {
    const auto* session = Sibling<PlayerSessionSaveOnline>();
    return session && session->IsSessionLoaded() && PlayerModule::AreAllLoaded(object());
  }};
  co_await isAboard;
  Every(2, 30, [this] {
    // The day begins with the restart. Who comes back after it sees his gift.
    if (!ServerRestartManager::IsGoingDown()) ServerProcessLogin();
  });
}

void PlayerLoginBonusOnline::FollowMonth(const CaptainsDay& now) {
  const std::string month = MonthKey(now.date());
  const auto logins =
      TurnTo(month, monthKey.Get(), monthLogins.Get(), now.HasTurned(monthKey.Get(), month), lastMonths_);
  if (!logins) return;
  monthKey = month;
  monthLogins = *logins;
  ServerSave();
}

int32_t PlayerLoginBonusOnline::ServerProcessLogin() {
  if (!ServerGuard() || !IsLoaded() || !Calendar().enabled) return 0;
  while (ServerGivePendingDay()) {
  }
  const CaptainsDay now(object());
  FollowMonth(now);
  const std::string today = DayKey(now.date());
  if (!now.HasTurned(lastDayKey.Get(), today)) return 0;

  const int32_t day = monthLogins + 1;
  const RewardBundle* gift = Calendar().Day(day - 1);
  const bool fits = !gift || RewardUtil::CanGrantAll(object(), gift->rewards);
  // The count and its gift reach the disk together: no day counts twice, and none is lost.
  PlayerSaveUtility::SaveTogether([&] {
    monthLogins = day;
    totalLogins = totalLogins + 1;
    lastDayKey = today;
    if (!fits) pendingDays_ += (pendingDays_.empty() ? "" : ";") + std::to_string(day - 1);
    ServerSave();
    const auto context = ActivityLog::Context("login_bonus", today);
    if (gift && fits) RewardUtil::GrantAll(object(), gift->rewards);
  });
  ActivityLog::Event(
      this, "login_bonus.day",
      Format("Giriş bonusu: {0} {1}. gün (toplam {2})", monthKey.Get(), day, totalLogins.Get()));
  if (!connection()) return day;
  if (fits)
    ToOwner<&PlayerLoginBonusOnline::TargetDayReward>(day, Calendar().autoOpenOnNewDay && totalLogins > 1);
  else
    ToOwner<&PlayerLoginBonusOnline::TargetDayRewardDeferred>(day);
  return day;
}

bool PlayerLoginBonusOnline::ServerGivePendingDay() {
  const std::string waiting = pendingDays_;
  const std::vector<std::string_view> days = Split(waiting, ';');
  const auto giftOf = [](std::string_view day) { return Calendar().Day(ParseInt(day).value_or(-1)); };
  const auto next = std::ranges::find_if(days, [&](std::string_view day) {
    return giftOf(day) && RewardUtil::CanGrantAll(object(), giftOf(day)->rewards);
  });
  if (next == days.end()) return false;
  PlayerSaveUtility::SaveTogether([&] {
    pendingDays_.clear();
    for (auto day = days.begin(); day != days.end(); ++day) {
      if (day != next) pendingDays_ += (pendingDays_.empty() ? "" : ";") + std::string(*day);
    }
    ServerSave();
    const auto context = ActivityLog::Context("login_bonus", "held");
    RewardUtil::GrantAll(object(), giftOf(*next)->rewards);
  });
  if (connection()) ToOwner<&PlayerLoginBonusOnline::TargetDayReward>(*ParseInt(*next) + 1, false);
  return true;
}

// ---- Chests

void PlayerLoginBonusOnline::CmdClaimStage() {
  if (ServerClaimStage() != "reward_unavailable") return;
  ServerNotice::ToOwner(
      identity(),
      HudUi::Pack(
          "Sandığın tamamı teslim edilemiyor. Depoda yer açıp yeniden dene; sandığın korunuyor.",
          "The full chest cannot be delivered. Free inventory space and retry; your chest is preserved."));
}

std::string_view PlayerLoginBonusOnline::ServerClaimStage() {
  if (!ServerGuard() || !IsLoaded()) return "not_loaded";
  if (!Calendar().enabled) return "disabled";
  if (ClaimableStages() < 1) return "nothing_to_claim";
  const int32_t stage = stagesClaimed;
  const RewardBundle* chest = Calendar().Stage(stage);
  if (chest && !RewardUtil::CanGrantAll(object(), chest->rewards)) return "reward_unavailable";
  PlayerSaveUtility::SaveTogether([&] {
    stagesClaimed = stage + 1;
    ServerSave();
    const auto context = ActivityLog::Context("login_bonus", Format("{0}. sandık", stage + 1));
    if (chest) RewardUtil::GrantAll(object(), chest->rewards);
  });
  ActivityLog::Event(this, "login_bonus.stage",
                     Format("Giriş sandığı alındı: {0}. ({1} giriş)", stage + 1, totalLogins.Get()));
  if (connection()) ToOwner<&PlayerLoginBonusOnline::TargetStageClaimed>(stage);
  return "ok";
}

// ---- On the own client

Event<>& PlayerLoginBonusOnline::CalendarOffered() {
  static const ProgramLocal<Event<>> offered;
  return *offered;
}

void PlayerLoginBonusOnline::TargetDayReward(int32_t dayNumber, bool openPanel) {
  if (const RewardBundle* gift = Calendar().Day(dayNumber - 1))
    RewardMessageUI::Notify(
        FormatOrRaw(LocalizationManager::L("LOGIN_BONUS_DAY_REWARD", "Giriş bonusu — {0}. gün: {1}"),
                    dayNumber, RewardUtil::Labels(gift->rewards)));
  if (openPanel) CalendarOffered().Raise();
}

void PlayerLoginBonusOnline::TargetDayRewardDeferred(int32_t dayNumber) {
  RewardMessageUI::Notify(Format(
      HudUi::L("Giriş bonusu — {0}. gün ödülü deponuza sığmıyor; hakkın korunuyor. Yer açınca otomatik "
               "teslim edilecek.",
               "Login bonus — day {0} reward does not fit your storage; it is kept and will be delivered "
               "once there is room."),
      dayNumber));
}

void PlayerLoginBonusOnline::TargetStageClaimed(int32_t stageIndex) {
  const RewardBundle* chest = Calendar().Stage(stageIndex);
  UIAudioManager::Play("SFX/quest_done");
  RewardMessageUI::Notify(
      FormatOrRaw(LocalizationManager::L("LOGIN_BONUS_STAGE_CLAIMED", "Giriş sandığı açıldı: {0}"),
                  chest ? RewardUtil::Labels(chest->rewards) : ""));
}
