// The server's leaderboards: a record for each account that ever sailed, and the season league. They are read
// when the server starts; what captains earn meanwhile is entered afterwards. Staff are in no list.
#pragma once

#include <map>
#include <unordered_map>
#include <vector>

#include "common/saving/WorldRecords.h"
#include "game/progression/RankingRecord.h"
#include "game/progression/SeasonLeague.h"

class RankingManagerOnline : public Component {
 public:
  // Null until the records are read.
  static RankingManagerOnline* Instance();

  // What a captain has now. The record's other values are the rankings' own.
  struct Snapshot {
    int32_t accountId = 0;
    std::string name;
    int64_t xp = 0, elite = 0, battle = 0, npcDamage = 0, playerDamage = 0;
    int32_t eliteLevel = 1;
  };
  static void ServerSavePlayerSnapshot(Snapshot snapshot);
  // By staff, of a captain who is ashore.
  static void ServerSetOfflineBattlePoint(int32_t accountId, int64_t battlePoint);

  struct Board {
    std::vector<RankingEntry> top;
    RankingEntry own;  // of the account that asked
  };
  // Those without points come last, with place 0.
  Board ServerGetTop(RankingType type, size_t limit, int32_t accountId = 0) const;
  Board ServerGetSeasonTop(int32_t season, size_t limit, int32_t accountId = 0) const;

  // A guild has the experience of all its members. At most a minute old.
  struct GuildRankingEntry {
    int32_t rank = 0, guildId = 0;
    std::string guildName, guildTag;
    int64_t totalXp = 0;
  };
  std::vector<GuildRankingEntry> ServerGetTopGuilds(size_t limit);
  // The same as a leaderboard, with the place of that guild.
  Board ServerGetGuildBoard(size_t limit, int32_t guildId);

  // Whoever has ever sailed, staff included: up to `most` of them from that place on, in no order.
  struct Captain {
    int32_t accountId = 0;
    std::string name;
  };
  static std::vector<Captain> ServerCaptains(size_t from, size_t most);
  // Empty for one who never sailed.
  static std::string ServerNameOf(int32_t accountId);

  // ---- The daily ranking, by rank points
  // Gives everybody the rank of the place that they have now. Part of the daily restart.
  void ServerDailyReset();
  int32_t ServerGetRankIdByAccount(int32_t accountId) const;  // 0 for none
  int64_t ServerGetRankPointByAccount(int32_t accountId) const;
  // The fewest points that anybody has who holds the rank; while nobody does, those of its last place. 0 when
  // that place is free.
  int64_t ServerGetRankHolderMinPoint(int32_t rankId, int32_t accountId);

  // ---- Seasons
  // The first hundred of a season that is over.
  const std::vector<RankingEntry>& ServerGetSeasonResults(int32_t season) const;
  // 0 for an account that was never among them.
  int32_t ServerGetBestSeasonPlace(int32_t accountId) const;

  void OnStart() override;

 private:
  Routine Load();
  void Take(const Snapshot& snapshot);
  void ServerSeasonTick();
  template <class ScoreOf>
  Board Rank(size_t limit, int32_t accountId, ScoreOf scoreOf, int64_t leastScore = 1) const;

  // For all who ask how far the next rank is, for half a minute.
  struct RankNeeds {
    double until = 0;  // real time
    std::map<int32_t, int64_t> fewestOfHolders;
    std::vector<RankingEntry> top;
  };
  void FindRankNeeds();

  struct GuildTotals {
    double until = 0;                                  // real time
    std::vector<std::pair<int64_t, int32_t>> inOrder;  // −experience, guild
  };
  void SumUpGuilds();

  bool isReady_ = false;
  std::unordered_map<int32_t, Snapshot> waiting_;  // the newest of each account
  RankNeeds needs_;
  GuildTotals guilds_;
  // The ranks in the order of the records: all of them are looked at in one frame.
  std::vector<int32_t> ranksInOrder_;
  void PutRanksInOrder();

  // ---- Files, in lines with tabs
  using Places = std::vector<RankingEntry>;
  using Ranks = std::map<int32_t, int32_t>;  // ids, by account
  static Places ReadPlaces(const std::string& text);
  static std::string WritePlaces(const Places& places);
  static Ranks ReadRanks(const std::string& text);
  static std::string WriteRanks(const Ranks& ranks);
  static int32_t ReadSeason(const std::string& text);

  WorldRecords<RankingRecord> records_{"ranking/score_", ".dat", {RankingRecord::Read, RankingRecord::Write}};
  WorldRecords<Places> results_{
      "ranking/season_", ".dat", {ReadPlaces, WritePlaces}, {SeasonLeague::Parse, SeasonLeague::Id}};
  WorldRecord<Ranks> ranks_{"ranking/daily_ranks.dat", {ReadRanks, WriteRanks}};
  WorldRecord<int32_t> season_{"ranking/season_state.dat",
                               {ReadSeason, [](const int32_t& season) { return SeasonLeague::Id(season); }}};
};
