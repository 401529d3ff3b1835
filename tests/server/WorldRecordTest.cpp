#include "common/saving/WorldRecord.h"

#include <gmock/gmock.h>

#include "ServerProgram.h"
#include "base/Log.h"
#include "common/content/Catalogues.h"
#include "common/saving/WorldRecords.h"
#include "engine/Preferences.h"
#include "engine/Scene.h"
#include "game/combat/PvpFarmGuard.h"
#include "game/economy/AuctionManager.h"
#include "game/progression/EventQuestManager.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/social/DuelCounters.h"
#include "game/store/TebexStore.h"
#include "net/MemoryTransport.h"
#include "net/Network.h"

namespace {

struct Duels : Component {
  DuelCounters counters;
  void OnCreate() override { counters.Load(*this); }
};

// A server with everything that keeps something of the world.
class Sea {
 public:
  Sea(const Path& folder, std::string_view day) : program_(folder) {
    Catalogues& content = Content();
    content.auction.Add({.itemId = "patch", .startingBid = 100});
    content.eventQuests->eventQuestPool = {"a", "b", "c", "d", "e", "f", "g"};
    SetClock(day);
    Network::Current().StartServer(wires_.Listen());
    RegisterAuction(program_.scene);
    RegisterEventQuests(program_.scene);
    for (const std::string_view each : {AuctionManager::Template, EventQuestManager::Template})
      Network::Current().Spawn(program_.scene.Instantiate(each));
    program_.scene.Add("Rankings").Add<RankingManagerOnline>();
    program_.scene.Add("TebexStore").Add<TebexStore>();
    program_.scene.Add("Duels").Add<Duels>();
    program_.Run(1);
  }

  // A line for each file.
  std::string Tell() {
    const auto& rankings = *RankingManagerOnline::Instance();
    const auto placesOf = [&](std::string_view season) {
      return rankings.ServerGetSeasonResults(SeasonLeague::Parse(season)).size();
    };
    std::string all = fmt::format(
        "bid {}\nbaskets {}\nkill is paid {}\nduels {}\npoints {}\nrank {}\nplaces in May {}\n",
        program_.scene.First<AuctionManager>()->slots[0].currentBid, TebexStore::Instance()->PendingCount(),
        PvpFarmGuard::Current().CountKill(7, 8), program_.scene.First<Duels>()->counters.Today("w7"),
        rankings.ServerGetRankPointByAccount(7), rankings.ServerGetRankIdByAccount(7), placesOf("2026-05"));
    SetClock("2026-07-15");
    program_.Run(61);
    return all + fmt::format("places in June {}\nquests {}\n", placesOf("2026-06"),
                             EventQuestManager::Instance()->todaysEventQuestIds.Get());
  }

 private:
  void SetClock(std::string_view day) { program_.clock.TurnByHand(*ParseTime(day, "yyyy-MM-dd")); }

  ServerProgram program_;
  const Program::Use use_{program_};
  MemoryNetwork wires_;
};

void FightFor(int64_t points) {
  RankingManagerOnline::ServerSavePlayerSnapshot({.accountId = 7, .name = "Ali", .battle = points});
  RankingManagerOnline::Instance()->ServerDailyReset();
  for (int kill = 0; kill < PvpFarmGuard::KillsPerPairPerDay; ++kill) PvpFarmGuard::Current().CountKill(7, 8);
  Scene::Current().First<Duels>()->counters.Add("w7", 2);
}

}  // namespace

TEST(WorldRecords, OfEveryFeatureOutliveDamage) {
  const char* const files[] = {"auction.json",
                               "eventquest/state.dat",
                               "pvp_bp_pairs.dat",
                               "ranking/score_7.dat",
                               "ranking/season_2026-05.dat",
                               "ranking/season_state.dat",
                               "ranking/daily_ranks.dat",
                               "tebex/pending.json",
                               "duel_counters.txt"};
  const TemporaryFolder whole, nothing;
  std::filesystem::create_directories(whole.path() / "tebex");
  WriteFile(whole.path() / "tebex/pending.json",
            R"({"items":[{"ident":"a","accountId":7,"packageId":1,"createdUnix":1}]})");
  {
    const Sea may(whole.path(), "2026-05-15");
    FightFor(5000);
  }
  {
    // Bids as servers kept them once.
    for (const char* name : {"auction.json", "auction.json.bak"})
      std::filesystem::remove(whole.path() / name);
    const Program older({.dataFolder = whole.path(), .showsInterface = false});
    for (const auto& [key, text] : {std::pair{"_bid", "700"}, {"_acc", "8"}, {"_name", "Veli"}})
      older.preferences.SetText(std::string("Corvane_Auction_patch") + key, text);
  }
  {
    const Sea june(whole.path(), "2026-06-15");
    FightFor(9000);
  }
  // Each line differs from its neighbour below.
  const std::string good =
      "bid 700\nbaskets 1\nkill is paid false\nduels 2\npoints 1900\nrank 19\nplaces in May 1\n"
      "places in June 1\nquests e;f\n";
  const std::string anew =
      "bid 100\nbaskets 0\nkill is paid true\nduels 0\npoints 0\nrank 0\nplaces in May 0\n"
      "places in June 0\nquests c;d\n";
  const struct {
    const char* what;
    std::function<std::string(const std::string& text)> damaged;
  } damages[] = {{"cut in half", [](const std::string& text) { return text.substr(0, text.size() / 2); }},
                 {"empty", [](const std::string&) { return ""; }},
                 {"garbage", [](const std::string& text) { return std::string(text.size(), '\0') + "\n"; }}};
  for (const auto& damage : damages) {
    for (const bool hasBackup : {true, false}) {
      SCOPED_TRACE(fmt::format("{}, {}", damage.what, hasBackup ? "with back-up" : "without"));
      const TemporaryFolder data;
      std::filesystem::copy(whole.path(), data.path(), std::filesystem::copy_options::recursive);
      std::map<Path, std::string> texts;
      for (const char* name : files) {
        const Path file = data.path() / name, backup = AtomicFileUtility::BackupPathFor(file);
        const std::string text = texts[file] = ReadFile(file).value();
        std::filesystem::remove(backup);
        if (hasBackup) WriteFile(backup, text);
        WriteFile(file, damage.damaged(text));
      }
      EXPECT_EQ(Sea(data.path(), "2026-06-15").Tell(), hasBackup ? good : anew);
      for (const auto& [file, text] : texts) {
        EXPECT_EQ(ReadFile(file.string() + ".corrupt"), damage.damaged(text)) << file;
        EXPECT_NE(ReadFile(AtomicFileUtility::BackupPathFor(file)), damage.damaged(text)) << file;
      }
    }
  }
}
