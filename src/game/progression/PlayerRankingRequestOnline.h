// Asks the server for leaderboards and the season league, and claims the league's rewards.
#pragma once

#include <string>
#include <vector>

#include "game/progression/RankingRecord.h"
#include "net/NetworkComponent.h"

struct SeasonLeagueInfo {
  std::string seasonId;  // 2026-12
  int64_t endUnix = 0;
  int64_t myScore = 0;
  int32_t myPlace = 0;
  std::vector<RankingEntry> top;
  // Of an ended season: the newest reward that waits, else the newest one that was claimed.
  std::string rewardSeasonId;
  int32_t rewardPlace = 0;
  int64_t rewardScore = 0, rewardGold = 0, rewardPearl = 0;
  bool rewardClaimed = false;
};

class PlayerRankingRequestOnline : public NetworkComponent {
 public:
  static constexpr size_t kTop = 20;

  // Of an ended season, not claimed yet.
  Synced<bool> hasSeasonReward{this};

  bool IsForOwnerOnly() const override { return true; }
  void OnServerStart() override;

  void CmdRequestRanking(RankingType type);
  void CmdRequestSeason();
  void CmdClaimSeasonReward(std::string seasonId);

  void TargetReceiveRanking(RankingType type, std::vector<RankingEntry> entries, int32_t myRank);
  void TargetSeasonInfo(SeasonLeagueInfo info);

  // ---- Client: the last answers. Windows look whether one has come
  struct Ranking {
    RankingType type;
    std::vector<RankingEntry> top;
    int32_t myRank = 0;
  };
  Ranking ranking;
  SeasonLeagueInfo league;
  int32_t rankingAnswers = 0, leagueAnswers = 0;

  // ---- Server
  SeasonLeagueInfo ServerBuildSeasonInfo() const;
  // What the captain is told of it.
  std::string ServerClaimSeasonReward(const std::string& seasonId);

 private:
  void FindReward(SeasonLeagueInfo& info) const;
  void ServerLookForReward();
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerRankingRequestOnline::CmdRequestRanking> = {.perSecond = 3};
template <>
inline constexpr CommandRule kCommandRule<&PlayerRankingRequestOnline::CmdRequestSeason> = {.perSecond = 1};
template <>
inline constexpr CommandRule kCommandRule<&PlayerRankingRequestOnline::CmdClaimSeasonReward> = {.perSecond =
                                                                                                    1};
