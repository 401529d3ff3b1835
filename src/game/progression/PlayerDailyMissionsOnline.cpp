#include "game/progression/PlayerDailyMissionsOnline.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/GameCalendar.h"
#include "common/content/Catalogue.h"
#include "common/content/TrophyProgressKeys.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/SavedText.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ServerNotice.h"
#include "common/windows/UIAudioManager.h"
#include "game/progression/CaptainsDay.h"
#include "game/progression/DailyMissionText.h"
#include "game/progression/RewardUtil.h"
#include "net/Network.h"

using Mission = DailyMissionDefinition::Mission;

// ---- Questions

std::vector<const Mission*> PlayerDailyMissionsOnline::Missions() const {
  std::vector<const Mission*> missions;
  for (const std::string& id : missionIds) {
    if (const Mission* mission = ContentOf<DailyMissionDefinition>().Get(id)) missions.push_back(mission);
  }
  return missions;
}

int32_t PlayerDailyMissionsOnline::GetProgress(const std::string& missionId) const {
  const int32_t* count = progress.Find(missionId);
  return count ? *count : 0;
}

bool PlayerDailyMissionsOnline::IsComplete(const Mission& mission) const {
  return GetProgress(mission.id) >= mission.count;
}

bool PlayerDailyMissionsOnline::IsClaimed(std::string_view missionId) const {
  return std::ranges::find(claimedIds, missionId) != claimedIds.end();
}

bool PlayerDailyMissionsOnline::AllComplete() const {
  const auto missions = Missions();
  return !missions.empty() &&
         std::ranges::all_of(missions, [this](const Mission* mission) { return IsComplete(*mission); });
}

bool PlayerDailyMissionsOnline::CanClaimBonus() const {
  return !bonusClaimed && !ContentOf<DailyMissionDefinition>().allCompleteBonus.empty() && AllComplete();
}

int32_t PlayerDailyMissionsOnline::ClaimableCount() const {
  return static_cast<int32_t>(std::ranges::count_if(
             Missions(),
             [this](const Mission* mission) { return IsComplete(*mission) && !IsClaimed(mission->id); })) +
         CanClaimBonus();
}

// ---- Days

void PlayerDailyMissionsOnline::FollowDays() {
  if (IsLoaded() && TurnToToday() && !today_.empty() && connection())
    ToOwner<&PlayerDailyMissionsOnline::TargetNewDay>();
}

void PlayerDailyMissionsOnline::TakeMissionsOf(const std::string& day) {
  dayKey = day;
  const auto& missions = ContentOf<DailyMissionDefinition>();
  today_ = missions.enabled ? missions.PickForDay(day) : std::vector<const Mission*>();
  missionIds.Clear();
  for (const Mission* mission : today_) missionIds.Add(mission->id);
}

bool PlayerDailyMissionsOnline::TurnToToday() {
  const CaptainsDay now(object());
  const std::string today = GameCalendar::DayKey(now.date());
  if (!now.HasTurned(dayKey.Get(), today)) return false;
  TakeMissionsOf(today);
  progress.Clear();
  claimedIds.Clear();
  bonusClaimed = false;
  ServerSave();
  return true;
}

// ---- Counting

void PlayerDailyMissionsOnline::ServerAddProgress(std::string_view key, int32_t amount) {
  if (!ServerGuard() || !IsLoaded() || amount < 1) return;
  std::vector<const Mission*> completed;
  bool hasChanged = false;
  for (const Mission* mission : today_) {
    if (!TrophyProgressKeys::AreSame(mission->requirementKey, key) || IsComplete(*mission)) continue;
    progress.Set(mission->id, std::min(mission->count, SaturatingAdd(GetProgress(mission->id), amount)));
    hasChanged = true;
    if (IsComplete(*mission)) completed.push_back(mission);
  }
  if (!hasChanged) return;
  if (completed.empty()) return ServerSaveSoon();
  ServerSave();
  for (const Mission* mission : completed) {
    ActivityLog::Event(this, "daily_mission.complete", "Günlük görev tamamlandı: " + mission->id);
    if (connection()) ToOwner<&PlayerDailyMissionsOnline::TargetMissionCompleted>(mission->id);
  }
}

// ---- Rewards

void PlayerDailyMissionsOnline::CmdClaim(std::string missionId) {
  TurnToToday();
  const auto mission = std::ranges::find(today_, missionId, &Mission::id);
  if (mission == today_.end() || !IsComplete(**mission) || IsClaimed(missionId)) return;
  PlayerSaveUtility::SaveTogether([&] {
    if (!Pay((*mission)->rewards, missionId)) return;
    claimedIds.Add(missionId);
    ServerSave();
    ActivityLog::Event(this, "daily_mission.claim", "Günlük görev ödülü alındı: " + missionId);
  });
}

void PlayerDailyMissionsOnline::CmdClaimBonus() {
  TurnToToday();
  if (!CanClaimBonus()) return;
  PlayerSaveUtility::SaveTogether([&] {
    if (!Pay(ContentOf<DailyMissionDefinition>().allCompleteBonus, {})) return;
    bonusClaimed = true;
    ServerSave();
    ActivityLog::Event(this, "daily_mission.bonus", "Günlük görev bonusu alındı (" + dayKey.Get() + ")");
  });
}

bool PlayerDailyMissionsOnline::Pay(const std::vector<QuestReward>& rewards, const std::string& missionId) {
  const auto context = ActivityLog::Context("daily_mission", missionId.empty() ? "bonus" : missionId);
  const bool isPaid = RewardUtil::CanGrantAll(object(), rewards);
  if (isPaid) RewardUtil::GrantAll(object(), rewards);
  if (!isPaid) {
    ServerNotice::ToOwner(
        identity(),
        HudUi::Pack(
            "Ödülün tamamı teslim edilemiyor. Depoda yer açıp yeniden dene; ödül hakkın korunuyor.",
            "The full reward cannot be delivered. Free inventory space and retry; your claim is preserved."));
  } else if (connection()) {
    ToOwner<&PlayerDailyMissionsOnline::TargetClaimed>(missionId);
  }
  return isPaid;
}

// ---- With the account

void PlayerDailyMissionsOnline::Load(int32_t accountId) {
  const auto load = [accountId](std::string_view category) {
    return PlayerSaveUtility::LoadString(accountId, category);
  };
  if (const std::string day = load("DailyMission_Day"); !day.empty()) TakeMissionsOf(day);
  for (const auto& [missionId, count] : SavedText::Pairs(load("DailyMission_Progress"))) {
    if (std::ranges::find(missionIds, missionId) != missionIds.end())
      progress.Set(missionId, std::max(0, ParseInt(count).value_or(0)));
  }
  const std::string claimed = load("DailyMission_Claimed");
  for (const std::string_view missionId : Split(claimed, ';')) {
    if (!missionId.empty()) claimedIds.Add(std::string(missionId));
  }
  bonusClaimed = PlayerSaveUtility::LoadInt(accountId, "DailyMission_Bonus") == 1;
  TurnToToday();
}

void PlayerDailyMissionsOnline::Save(int32_t accountId) {
  std::string claimed;
  for (const std::string& missionId : claimedIds) claimed += (claimed.empty() ? ";" : "") + missionId + ';';
  PlayerSaveUtility::SaveString(accountId, "DailyMission_Day", dayKey.Get());
  PlayerSaveUtility::SaveString(accountId, "DailyMission_Progress", SavedText::OfPairs(progress));
  PlayerSaveUtility::SaveString(accountId, "DailyMission_Claimed", claimed);
  PlayerSaveUtility::SaveInt(accountId, "DailyMission_Bonus", bonusClaimed);
}

// ---- On the own client

void PlayerDailyMissionsOnline::TargetMissionCompleted(std::string missionId) {
  if (const Mission* mission = ContentOf<DailyMissionDefinition>().Get(missionId)) {
    RewardMessageUI::Notify(
        FormatOrRaw(LocalizationManager::L("DAILY_MISSIONS_COMPLETED_TOAST",
                                           "Günlük görev tamamlandı: {0} — ödülünü Kupa Odası'ndan al!"),
                    DailyMissionText::Title(*mission)));
  }
}

void PlayerDailyMissionsOnline::TargetClaimed(std::string missionId) {
  const auto& all = ContentOf<DailyMissionDefinition>();
  const Mission* mission = all.Get(missionId);
  UIAudioManager::Play("SFX/quest_done");
  RewardMessageUI::Notify(
      FormatOrRaw(LocalizationManager::L("DAILY_MISSIONS_REWARD_TOAST", "Günlük görev ödülü: {0}"),
                  RewardUtil::Labels(mission ? mission->rewards : all.allCompleteBonus)));
}

void PlayerDailyMissionsOnline::TargetNewDay() {
  RewardMessageUI::Notify(
      LocalizationManager::L("DAILY_MISSIONS_NEW_DAY", "Yeni günlük görevler geldi! (Kupa Odası)"));
}
