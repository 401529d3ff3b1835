#include "CaptainAtWork.h"
#include "base/AtomicFileUtility.h"
#include "common/operators/StaffList.h"
#include "game/progression/PlayerRankOnline.h"
#include "game/progression/PlayerRankingRequestOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/progression/SeasonLeague.h"
#include "game/social/GuildManagerOnline.h"

namespace {

struct Rankings : CaptainAtWork {
  Path Folder() { return folder.path() / "ranking"; }
  RankingManagerOnline& Start() {
    if (auto* old = program.scene.First<RankingManagerOnline>()) old->object().Destroy();
    program.files.FlushPendingWrites(5s);
    program.scene.Add("Rankings").Add<RankingManagerOnline>();
    Run(0.5);
    return *RankingManagerOnline::Instance();
  }
  static void Score(int32_t account, int64_t battle, const std::string& name = "Veli") {
    RankingManagerOnline::ServerSavePlayerSnapshot({.accountId = account, .name = name, .battle = battle});
  }
  static std::string Places(const RankingManagerOnline::Board& board) {
    std::string places;
    for (const RankingEntry& entry : board.top) places += std::to_string(entry.accountId) + " ";
    return places + "own " + std::to_string(board.own.rank);
  }
};

}  // namespace

TEST_F(Rankings, OrderByScoreThenByAccount) {
  for (const auto& [account, battle] : {std::pair{31, 50}, {30, 50}, {32, 80}, {33, 0}, {34, 10}})
    Score(account, battle);  // before the records are read
  const auto& rankings = Start();
  for (const auto& [account, battle] : {std::pair{31, 50}, {30, 50}, {32, 80}, {33, 0}, {34, 10}})
    Score(account, battle);
  const auto top = [&](size_t limit, int32_t account) {
    return Places(rankings.ServerGetTop(RankingType::BattlePoints, limit, account));
  };
  EXPECT_EQ(top(3, 34), "32 30 31 own 4");
  EXPECT_EQ(top(20, 31), "32 30 31 34 33 own 3");
  EXPECT_EQ(top(20, 33), "32 30 31 34 33 own 0");
  EXPECT_EQ(rankings.ServerGetTop(RankingType::BattlePoints, 5).top.back().rank, 0) << "without a point";
  EXPECT_EQ(Places(Start().ServerGetTop(RankingType::BattlePoints, 3, 34)), "32 30 31 own 4") << "from disk";
}

TEST_F(Rankings, AGuildHasWhatItsMembersHave) {
  WriteFile(folder.path() / "default_admin_ids.txt", "34\n");
  auto& rankings = Start();
  StaffList::Open(rankings);
  auto& guilds = program.scene.Add("Guilds").Add<GuildManagerOnline>();
  Run(0.5);
  ASSERT_EQ(guilds.ServerCreateGuild({30, "Veli"}, "Kara Bayrak", "KB"), "");
  ASSERT_EQ(guilds.ServerCreateGuild({32, "Ali"}, "Mavi Deniz", "MD"), "");
  ASSERT_EQ(guilds.ServerCreateGuild({34, "Oya"}, "Yetkili", "YT"), "");
  ASSERT_EQ(guilds.ServerApplyToGuild({31, "Can"}, 1), "");
  ASSERT_EQ(guilds.ServerAcceptApplication(30, 31), "");
  for (int32_t account = 30; account <= 34; ++account)
    RankingManagerOnline::ServerSavePlayerSnapshot({.accountId = account, .xp = account * 100});
  const auto board = [&](int32_t guild) { return rankings.ServerGetGuildBoard(2, guild); };
  EXPECT_EQ(Places(board(3)), "1 2 own 3") << "staff count for nothing";
  EXPECT_EQ(board(1).own.playerName, "[KB] Kara Bayrak");
  EXPECT_EQ(board(1).own.score, 6100);
  ASSERT_EQ(guilds.ServerChangeName(32, "Deniz"), "");
  ASSERT_EQ(guilds.ServerLeaveGuild(34), "");
  EXPECT_EQ(Places(board(3)), "1 2 own 0");
  EXPECT_EQ(board(2).top[1].playerName, "[MD] Deniz") << "at once";
}

// The month ends while captains fight; the server restarts in between.
TEST_F(Rankings, SeasonEndsInTheMiddleOfPlay) {
  Start();
  Of<PlayerRankingStatsOnline>().ServerAddBattlePoint(5000);
  Score(30, 7000);
  SetClock("2027-01-01 00:00");
  Of<PlayerRankingStatsOnline>().ServerAddBattlePoint(200);
  const auto& rankings = Start();
  const auto& places = rankings.ServerGetSeasonResults(SeasonLeague::Parse("2026-12"));
  ASSERT_EQ(places.size(), 2);
  EXPECT_EQ(places[1].accountId, 7);
  EXPECT_EQ(places[1].score, 5000);
  EXPECT_EQ(rankings.ServerGetBestSeasonPlace(7), 2);
  auto& requests = Of<PlayerRankingRequestOnline>();
  EXPECT_EQ(requests.ServerBuildSeasonInfo().myScore, 200);
  Run(70);
  EXPECT_TRUE(requests.hasSeasonReward) << "the menus lead there";
  const int64_t gold = Gold();
  for (const char* season : {"2027-01", "2026-11", "2026-12", "2026-12"})
    requests.ServerClaimSeasonReward(season);
  EXPECT_EQ(Gold() - gold, 2'000'000) << "once, and only for the season that is over";
  Run(70);
  EXPECT_FALSE(requests.hasSeasonReward);
  SetClock("2027-04-01 00:00");
  EXPECT_EQ(requests.ServerBuildSeasonInfo().rewardSeasonId, "") << "after three months it is too late";
}

// Ranks follow the places of the day: 1 is 19, 2 to 10 are 18, and so on.
TEST_F(Rankings, GiveRanksOnceADay) {
  WriteFile(folder.path() / "default_admin_ids.txt", "40 # Ece\n");
  WriteFile(folder.path() / "staff_list.txt", "41|Ayşe|2\n30|Veli|1\n");
  auto& rankings = Start();
  StaffList::Open(rankings);
  for (int32_t account = 30; account <= 41; ++account) Score(account, account * 1000);
  auto& own = Of<PlayerRankOnline>();
  Run(61);
  EXPECT_EQ(own.rankId, 0);
  rankings.ServerDailyReset();
  EXPECT_EQ(rankings.ServerGetRankIdByAccount(39), 19) << "41 and 40 are staff";
  EXPECT_EQ(rankings.ServerGetRankIdByAccount(30), 18);
  EXPECT_EQ(rankings.ServerGetRankIdByAccount(41), 0);
  EXPECT_EQ(own.rankId, 0) << "everybody has the first hundred points";
  EXPECT_EQ(rankings.ServerGetRankHolderMinPoint(18, 7), 30 * 200 + 100);
  EXPECT_EQ(rankings.ServerGetRankHolderMinPoint(17, 7), 0) << "that place is free";

  Of<PlayerRankingStatsOnline>().ServerAddBattlePoint(38'500);
  EXPECT_EQ(own.rankId, 0) << "not before the next day";
  auto& next = Start();
  EXPECT_EQ(next.ServerGetRankIdByAccount(39), 19) << "from disk";
  next.ServerDailyReset();
  EXPECT_EQ(own.rankId, 18);
  EXPECT_EQ(own.GetCurrentRank()->rankName, "Amiral");
  EXPECT_EQ(next.ServerGetRankIdByAccount(30), 17);
  EXPECT_EQ(next.ServerGetTop(RankingType::BattlePoints, 1).top[0].accountId, 39);
}

TEST_F(Rankings, GoOnWhileTheStaffListCannotBeRead) {
  std::filesystem::create_directory(folder.path() / "default_admin_ids.txt");
  auto& rankings = Start();
  StaffList::Open(rankings);
  Run(1);
  for (const int32_t account : {39, 40}) Score(account, account);
  rankings.ServerDailyReset();
  EXPECT_EQ(Places(rankings.ServerGetTop(RankingType::BattlePoints, 9)), "40 39 own 0");
}

TEST_F(Rankings, LeaveAloneWhatCannotBeRead) {
  Start();
  Score(30, 70);
  Score(31, 80);
  program.files.FlushPendingWrites(5s);
  const Path record = Folder() / "score_30.dat";
  std::filesystem::remove(record);
  std::filesystem::create_symlink("/proc/self/mem", record);  // reading it fails
  const auto& rankings = Start();
  Score(30, 1);
  program.files.FlushPendingWrites(5s);
  EXPECT_TRUE(std::filesystem::is_symlink(record));
  EXPECT_EQ(Places(rankings.ServerGetTop(RankingType::BattlePoints, 9)), "31 own 0");
}

// The server was killed while it wrote the first record of a new captain.
TEST_F(Rankings, TakeInWhoseFirstRecordWasCutShort) {
  std::filesystem::create_directories(Folder());
  WriteFile(Folder() / "score_30.dat.tmp", "Name\tVe");
  const auto& rankings = Start();
  Score(30, 70);
  EXPECT_EQ(Places(rankings.ServerGetTop(RankingType::BattlePoints, 9)), "30 own 0");
}
