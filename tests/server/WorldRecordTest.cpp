#include "common/saving/WorldRecord.h"

#include <gmock/gmock.h>

#include "base/Log.h"
#include "common/content/Catalogues.h"
#include "common/operators/StaffList.h"
#include "common/saving/LocalNetworkQa.h"
#include "common/saving/WorldRecords.h"
#include "engine/Preferences.h"
#include "engine/Scene.h"
#include "engine/Settings.h"
#include "game/combat/PvpFarmGuard.h"
#include "game/economy/AuctionManager.h"
#include "game/events/KrakenEvent.h"
#include "game/islands/IslandManager.h"
#include "game/progression/EventQuestManager.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/social/DuelCounters.h"
#include "game/social/GuildManagerOnline.h"
#include "game/store/TebexStore.h"
#include "game/website/SiteAdminLink.h"
#include "support/CaptainWorld.h"

namespace {

struct Duels : Component {
  DuelCounters counters;
  void OnCreate() override { counters.Load(*this); }
};

// What the last server has asked.
const TestWebsite* website = nullptr;

class Sea {
 public:
  Sea(const Path& folder, std::string_view day) : world_(FillTables, folder) {
    website = &world_.website;
    world_.frameStep = 0.1;
    program_.settings.Set("siteKeyFile", (folder / "site_key.txt").string());
    program_.settings.Set("siteApi", "https://localhost:9");
    SetClock(day);
    world_.Run(1s);
    program_.scene.Add("Duels").Add<Duels>();
  }
  void SailOnTo(std::string_view day) {
    SetClock(day);
    world_.Run(61s);
  }

 private:
  static void FillTables(Catalogues& content) {
    content.auction.Add({.itemId = "patch", .startingBid = 100});
    content.eventQuests->eventQuestPool = {"a", "b", "c", "d", "e", "f", "g"};
    content.towers.Add({.towerName = "Leviathan", .maxHp = 100});
    content.npcs.Add({.templateName = "Freedom", .npcType = 1});
    content.roamingShips.Add({.eventActive = false, .shipPrefab = "Freedom", .intervalHours = 1});
  }
  void SetClock(std::string_view day) { program_.clock.SetUtc(*ParseTime(day, "yyyy-MM-dd")); }

  CaptainWorld world_;
  Program& program_ = world_.server();
  const Program::Use use_{program_};
};

void FightFor(int64_t points) {
  RankingManagerOnline::ServerSavePlayerSnapshot({.accountId = 7, .name = "Ali", .battle = points});
  RankingManagerOnline::Instance()->ServerDailyReset();
  for (int kill = 0; kill < PvpFarmGuard::KillsPerPairPerDay; ++kill) PvpFarmGuard::Current().CountKill(7, 8);
  Scene::Current().First<Duels>()->counters.Add("w7", 2);
  std::ignore = GuildManagerOnline::Instance()->ServerCreateGuild({7, "Ali"}, "Kara Bayrak", "KB");
  IslandManager::Instance()->ServerGiveIsland(3, 1);
  std::string refusal;
  IslandManager::Instance()->ServerBuildOrChangeTower(1, 3, 2, 0, refusal);
}

std::string LeaderOfGuild(int32_t number) {
  const GuildData* guild = GuildManagerOnline::Instance()->ServerGetGuildById(number);
  return guild ? guild->members.at(0).playerName : "nobody";
}

std::string NumberOfANewGuild() {
  auto& guilds = *GuildManagerOnline::Instance();
  std::ignore = guilds.ServerCreateGuild({8, "Veli"}, "Mavi Deniz", "MD");
  return std::to_string(guilds.ServerGetPlayerGuild(8)->guildId);
}

std::string SalesAskedAfter() {
  constexpr std::string_view kQuestion = "/sales?after=";
  for (const HttpRequest& request : website->requests) {
    const size_t at = request.address.find(kQuestion);
    if (at != std::string::npos) return request.address.substr(at + kQuestion.size());
  }
  return "nothing";
}

std::string PlacesIn(std::string_view season) {
  return std::to_string(
      RankingManagerOnline::Instance()->ServerGetSeasonResults(SeasonLeague::Parse(season)).size());
}

// What tells whether a file was read, and what it says with all of it and without any.
struct Kept {
  const char* file;
  std::function<std::string()> tell;
  std::string whole, anew;
};
const Kept kInJune[] = {
    {"auction.json",
     [] { return std::to_string(Scene::Current().First<AuctionManager>()->BidToBeat("patch")); }, "700",
     "100"},
    {"duel_counters.txt",
     [] { return std::to_string(Scene::Current().First<Duels>()->counters.Today("w7")); }, "2", "0"},
    {"kraken_event.txt", [] { return std::to_string(KrakenEvent::Instance()->Schedule().respawnMinutes); },
     "7", "10"},
    {"kraken_totals.txt",
     [] {
       return KrakenEvent::Instance()->StatusText().ends_with("ödüller: 1/2 verildi") ? "some are" : "none";
     },
     "some are", "none"},
    {"pvp_bp_pairs.dat", [] { return PvpFarmGuard::Current().CountKill(7, 8) ? "is paid" : "is not"; },
     "is not", "is paid"},
    {"guild_1.dat", [] { return LeaderOfGuild(1); }, "Ali", "nobody"},
    {"next_guild_id.dat", NumberOfANewGuild, "2", "1"},
    {"islands/island_owners.dat",
     [] { return std::to_string(IslandManager::Instance()->GetOwnerGuildId(3)); }, "1", "0"},
    {"islands/island_slots.dat",
     [] { return IslandManager::Instance()->GetTowerSlotSnapshot(3, 2).towerName; }, "Leviathan", "Boş Slot"},
    {"ranking/daily_ranks.dat",
     [] { return std::to_string(RankingManagerOnline::Instance()->ServerGetRankIdByAccount(7)); }, "19", "0"},
    {"ranking/score_7.dat",
     [] { return std::to_string(RankingManagerOnline::Instance()->ServerGetRankPointByAccount(7)); }, "1900",
     "0"},
    {"ranking/season_2026-05.dat", [] { return PlacesIn("2026-05"); }, "1", "0"},
    {"roamingships/freedom_slot.dat",
     [] {
       return Program::Current()
           .files.ReadAllTextOrBackup(LocalNetworkQa::WorldDirectory() / "roamingships/freedom_slot.dat")
           .value_or("");
     },
     "231144\n", "231888\n"},  // hours from 2000 until May and until June
    {"site_admin/applied.log",
     [] {
       const std::string* result = Scene::Current().First<SiteAdminLink>()->FindResult(7);
       return result ? *result : "";
     },
     "{\"id\":7}", ""},
    {"site_admin/purchases_pending.jsonl",
     [] { return std::to_string(Scene::Current().First<SiteAdminLink>()->PendingPurchases()); }, "1", "0"},
    {"staff_list.txt", [] { return std::to_string(StaffList::Members().size()); }, "1", "0"},
    {"tebex/pending.json", [] { return std::to_string(TebexStore::Instance()->PendingCount()); }, "1", "0"},
    {"tebex/web_cursor.txt", SalesAskedAfter, "5", "0"},
};
const Kept kAMonthLater[] = {
    {"eventquest/state.dat", [] { return EventQuestManager::Instance()->todaysEventQuestIds.Get(); }, "e;f",
     "c;d"},
    {"ranking/season_state.dat", [] { return PlacesIn("2026-06"); }, "1", "0"},
};

}  // namespace

TEST(WorldRecords, OfEveryFeatureOutliveDamage) {
  const TemporaryFolder whole;
  std::filesystem::create_directories(whole.path() / "tebex");
  WriteFile(whole.path() / "tebex/pending.json",
            R"({"items":[{"ident":"a","accountId":7,"packageId":1,"createdUnix":1}]})");
  WriteFile(whole.path() / "tebex/web_cursor.txt", "5");
  std::filesystem::create_directories(whole.path() / "live");
  WriteFile(whole.path() / "live/tebex.json", ToJson(TebexConfig{.webQueueUrl = "https://localhost:9/sales",
                                                                 .webQueueKey = std::string(32, 'k')}));
  std::filesystem::create_directories(whole.path() / "site_admin");
  WriteFile(whole.path() / "site_key.txt", "secret");
  WriteFile(whole.path() / "site_admin/applied.log", "7\t{\"id\":7}\n");
  WriteFile(whole.path() / "site_admin/purchases_pending.jsonl", "{\"key\":\"p-1\"}\n");
  WriteFile(whole.path() / "kraken_event.txt", KrakenSchedule::Write({.respawnMinutes = 7}));
  WriteFile(whole.path() / "kraken_totals.txt", "event\tlast\nended\t1\nrank\t7\t1\t1\nrank\t8\t2\t0\n");
  {
    const Sea may(whole.path(), "2026-05-15");
    FightFor(5000);
    StaffList::Enter(9, "Can", StaffRole::Moderator);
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
      const auto damageAll = [&](const auto& kept) {
        for (const Kept& each : kept) {
          const Path file = data.path() / each.file, backup = AtomicFileUtility::BackupPathFor(file);
          const std::string text = texts[file] = ReadFile(file).value();
          std::filesystem::remove(backup);
          if (hasBackup) WriteFile(backup, text);
          WriteFile(file, damage.damaged(text));
        }
      };
      const auto ask = [&](const auto& kept) {
        for (const Kept& each : kept) EXPECT_EQ(each.tell(), hasBackup ? each.whole : each.anew) << each.file;
      };
      damageAll(kInJune);
      damageAll(kAMonthLater);
      Sea sea(data.path(), "2026-06-15");
      ask(kInJune);
      sea.SailOnTo("2026-07-15");
      ask(kAMonthLater);
      for (const auto& [file, text] : texts) {
        EXPECT_EQ(ReadFile(file.string() + ".corrupt"), damage.damaged(text)) << file;
        EXPECT_NE(ReadFile(AtomicFileUtility::BackupPathFor(file)), damage.damaged(text)) << file;
      }
    }
  }
}
