// The login calendar: the n-th login of a month brings the month's n-th gift, and every so many logins ever a
// chest. What has no room waits until it has.
//
// And the game's day, by which everything counts that happens once a day, a week or a month. It begins at the
// server's daily restart, not at midnight.
#pragma once

#include <string>
#include <string_view>

#include "base/Time.h"
#include "common/saving/PlayerModule.h"
#include "engine/Event.h"
#include "engine/Routine.h"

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

  // ---- The game's day
  // Midnight of the date that the game has at `moment`.
  static UtcTime GameDate(UtcTime moment);
  static UtcTime GameDate(UtcTime moment, int restartHourUtc, int restartMinuteUtc);
  static std::string DayKey(UtcTime gameDate);    // 2026-12-22
  static std::string MonthKey(UtcTime gameDate);  // 2026-12
  // Whether a new day, week or month has begun for who keeps the key of his last one; see GameCalendar.
  static bool HasTurned(std::string_view saved, std::string_view present);
  static bool HasTurned(UtcTime savedDate, UtcTime presentDate);

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  Routine CountDays();
  // The first one that has room now. Each takes room from the others.
  bool ServerGivePendingDay();

  std::string pendingDays_;  // their places in the calendar: "0;4"
};
