// The contracts of this week and this month, which count for everybody of their level. Each pays once, when
// the captain asks for it. A new week begins on Monday, by the game's day.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Json.h"
#include "base/Time.h"
#include "common/LastPeriods.h"
#include "common/saving/PlayerModule.h"
#include "engine/Routine.h"

struct WeeklyContract;

class PlayerWeeklyContractsOnline : public PlayerModule {
 public:
  Synced<std::string> weekKey{this};   // its Monday: 2026-12-21. Empty until the contracts are loaded
  Synced<std::string> monthKey{this};  // 2026-12
  SyncedMap<std::string, int32_t> progress{this};
  SyncedMap<std::string, bool> claimed{this};

  // ---- Questions, on either side
  static std::string WeekKey(UtcTime moment);
  static std::string MonthKey(UtcTime moment);
  const std::string& PeriodKey(const WeeklyContract& contract) const;
  bool AreCounted() const { return !weekKey->empty(); }
  int32_t Count(const std::string& id) const;
  bool Claimed(const std::string& id) const { return claimed.Find(id); }
  bool Unlocked(const WeeklyContract& contract) const;
  bool IsClaimable(const WeeklyContract& contract) const;

  // `expectedPeriod` is the one that the captain saw: nobody is paid for a week that has just begun.
  void CmdClaim(std::string expectedPeriod, std::string id);
  void TargetResult(std::string status);

  // ---- Server
  // What a captain does, by one of TrophyProgressKeys.
  static void ServerForward(const Object& captain, std::string_view key, int32_t amount);
  // "ok", or why not.
  std::string_view ServerClaim(const std::string& expectedPeriod, const std::string& id);

  // What he has done for a contract.
  struct Work {
    std::string id;
    int32_t count = 0;
    bool claimed = false;
  };

  bool IsForOwnerOnly() const override { return true; }
  void OnServerStart() override {
    Every(30, 30, [this] { ServerRollPeriod(); });
  }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
  void ServerAddProgress(std::string_view key, int32_t amount);
  bool Add(const WeeklyContract& contract, int64_t amount);
  void ServerRollPeriod();
  void FollowPeriod(const std::string& present, bool monthly);
  std::vector<Work> WorkFor(bool monthly) const;
  void Restore(const std::vector<Work>& work);
  Routine ServerApplySeasonRestore(int32_t accountId);

  LastPeriods<std::vector<Work>> lastWeeks_, lastMonths_;
};
JSON_RECORD(PlayerWeeklyContractsOnline::Work, id, count, claimed)

template <>
inline constexpr CommandRule kCommandRule<&PlayerWeeklyContractsOnline::CmdClaim> = {.perSecond = 2};
