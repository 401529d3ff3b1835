// A captain's missions of the day: how far each is, and which rewards were taken. Everybody gets the same
// missions; with the next game day they go, and what was not collected with them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/content/DailyMissionDefinition.h"
#include "common/saving/PlayerModule.h"

class PlayerDailyMissionsOnline : public PlayerModule {
 public:
  Synced<std::string> dayKey{this};  // "2026-12-22"
  SyncedList<std::string> missionIds{this};
  SyncedMap<std::string, int32_t> progress{this};  // by mission
  SyncedList<std::string> claimedIds{this};
  Synced<bool> bonusClaimed{this};

  // ---- Questions, on either side
  std::vector<const DailyMissionDefinition::Mission*> Missions() const;
  int32_t GetProgress(const std::string& missionId) const;
  bool IsComplete(const DailyMissionDefinition::Mission& mission) const;
  bool IsClaimed(std::string_view missionId) const;
  bool AllComplete() const;
  bool CanClaimBonus() const;
  int32_t ClaimableCount() const;  // the bonus is one more

  // ---- Orders of the owner
  void CmdClaim(std::string missionId);
  void CmdClaimBonus();

  // Server: what the captain does, by one of TrophyProgressKeys.
  void ServerAddProgress(std::string_view key, int32_t amount);

  // ---- What the own client shows. The bonus has no id
  void TargetMissionCompleted(std::string missionId);
  void TargetClaimed(std::string missionId);
  void TargetNewDay();

  bool IsForOwnerOnly() const override { return true; }
  void OnServerStart() override {
    Every(1, 1, [this] { FollowDays(); });
  }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  void FollowDays();
  void TakeMissionsOf(const std::string& day);
  // Whether there is a new day. Then nothing of the last one is left.
  bool TurnToToday();
  bool Pay(const std::vector<QuestReward>& rewards, const std::string& missionId);

  std::vector<const DailyMissionDefinition::Mission*> today_;  // on the server
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerDailyMissionsOnline::CmdClaim> = {.perSecond = 5};
template <>
inline constexpr CommandRule kCommandRule<&PlayerDailyMissionsOnline::CmdClaimBonus> = {.perSecond = 2};
