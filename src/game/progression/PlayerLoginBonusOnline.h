// The login calendar: the n-th login of a month brings the month's n-th gift, and every so many logins ever a
// chest. What has no room waits until it has.
#pragma once

#include <string>
#include <string_view>

#include "common/GameCalendar.h"
#include "common/LastPeriods.h"
#include "common/saving/PlayerModule.h"
#include "engine/Event.h"
#include "engine/Routine.h"

class CaptainsDay;
struct RewardBundle;

class PlayerLoginBonusOnline : public PlayerModule {
 public:
  Synced<std::string> monthKey{this};  // in which monthLogins counts
  Synced<int32_t> monthLogins{this};
  Synced<int32_t> totalLogins{this};
  Synced<int32_t> stagesClaimed{this};
  Synced<std::string> lastDayKey{this};  // the last day that counted

  // ---- Questions, on either side
  static int32_t StageSize();
  int32_t ClaimableStages() const;

  // ---- Server
  void CmdClaimStage();
  // "ok", or why not.
  std::string_view ServerClaimStage();
  // Counts today, once. Returns which login of the month it was, else 0.
  int32_t ServerProcessLogin();
  bool HasPendingDayRewards() const { return !pendingDays_.empty(); }

  // ---- What the own client shows
  void TargetDayReward(int32_t dayNumber, bool openPanel);
  // The captain should see the calendar now.
  static Event<>& CalendarOffered();
  void TargetDayRewardDeferred(int32_t dayNumber);
  void TargetStageClaimed(int32_t stageIndex);

  bool IsForOwnerOnly() const override { return true; }
  void OnServerStart() override { CountDays(); }

  // ---- The game's day, by the names that others know. The game itself asks GameCalendar
  static UtcTime GameDate(UtcTime moment) { return GameCalendar::DateAt(moment); }
  static UtcTime GameDate(UtcTime moment, int restartHourUtc, int restartMinuteUtc) {
    return GameCalendar::DateAt(moment,
                                std::chrono::hours(restartHourUtc) + std::chrono::minutes(restartMinuteUtc));
  }
  static std::string DayKey(UtcTime gameDate) { return GameCalendar::DayKey(gameDate); }
  static std::string MonthKey(UtcTime gameDate) { return GameCalendar::MonthKey(gameDate); }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  Routine CountDays();
  void FollowMonth(const CaptainsDay& now);
  // The first one that has room now. Each takes room from the others.
  bool ServerGivePendingDay();

  LastPeriods<int32_t> lastMonths_;  // their logins
  std::string pendingDays_;          // their places in the calendar: "0;4"
};
