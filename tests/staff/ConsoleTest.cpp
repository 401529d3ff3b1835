#include <gmock/gmock.h>

#include "common/maps/MapLocationOnline.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/ServerAuditLog.h"
#include "economy/Harbour.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/staff/console/AdminConsoleOps.h"
#include "game/staff/console/AdminConsoleServer.h"

using testing::HasSubstr;
using testing::StartsWith;

namespace {

using Ops = AdminConsoleOps;

struct Console : Harbour {
  using Order = std::function<Ops::Result()>;
  // Carries out one after the other; each must answer so.
  void Expect(const std::vector<std::pair<Order, std::string>>& orders) {
    for (const auto& [order, answer] : orders) {
      const Ops::Result result = In(world.server(), order);
      EXPECT_EQ(result.messageEn, answer);
      EXPECT_FALSE(result.message.empty());
    }
  }
};

constexpr const char* kMe = "console";

}  // namespace

TEST_F(Console, GivesAndTakesWhatThereIs) {
  world.Arrive(kAli);
  In(world.server(), [&] {
    Of<PlayerStatsOnline>().ServerSetTotalXp(80);
    Of<PlayerLevelOnline>().ServerSetQuestXp(30);
  });
  Expect({
      {[] { return Ops::GiveCurrency(kAli, " ALTIN ", 1'000'000'000, kMe); },
       "Gave 1,000,000,000 gold to Ali."},
      {[] { return Ops::GiveCurrency(kAli, "gold", 1'000'000'001, kMe); },
       "At most 1,000,000,000 per action."},
      {[] { return Ops::GiveCurrency(kAli, "mojo", 1, kMe); }, "Unknown currency: mojo"},
      {[] { return Ops::TakeCurrency(kAli, "pearl", 50, kMe); },
       "Player has insufficient balance, nothing was taken."},
      {[] { return Ops::TakeCurrency(kAli, "xp", 100, kMe); }, "Took 30 xp from Ali."},
      {[] { return Ops::GiveItem(kAli, "60LIK TOP", 3, kMe); },
       "Gave 60'lık Top (cannon_60) x3 to Ali. Now: 3"},
      {[] { return Ops::GiveItem(kAli, "powder", 10'001, kMe); },
       "At most 10000 units can be given per action."},
      {[] { return Ops::TakeItem(kAli, "cannon_60", 999'999, kMe); },
       "Removed 60'lık Top (cannon_60) x3 from Ali. Now: 0"},
      {[] { return Ops::TakeItem(kAli, "cannon_60", 1, kMe); },
       "The player has no 60'lık Top (cannon_60) — nothing changed."},
      {[] { return Ops::TakeItem(kAli, "unicorn", 1, kMe); },
       "No such item / cannon / ammo / sail / harpoon: unicorn"},
      {[] { return Ops::GiveCurrency(kAli, "bp", 120, kMe); }, "Gave 120 BP to Ali. New BP: 120"},
      {[] { return Ops::GiveCurrency(9, "gold", 1, kMe); },
       "Player is not online. Currency actions only apply to online players."},
      {[] { return Ops::GiveCurrency(9, "bp", 1, kMe); }, "Account not found."},
  });
  In(world.server(), [&] { Of<PlayerItemInventoryOnline>().ServerAddItem("patch", 95'000); });
  Expect({{[] { return Ops::GiveItem(kAli, "patch", 10'000, kMe); },
           "Gave Yama (patch) x5,000 to Ali. Now: 100,000"},
          {[] { return Ops::GiveItem(kAli, "patch", 1, kMe); },
           "The player has no room for Yama (patch) — nothing changed."}});
  const auto trail =
      In(world.server(), [] { return ServerAuditLog::Current().Latest(100, {.kind = "money.gold"}); });
  EXPECT_THAT(trail.at(0).dataJson, HasSubstr(R"("src":"admin_console")"));
  EXPECT_EQ(trail.at(0).actor, "console");
}

TEST_F(Console, ReachesCaptainsAshoreInTheirSaves) {
  In(world.server(), [] {
    PlayerSaveUtility::SaveString(kAli, "PlayerName", "Ali");
    PlayerSaveUtility::SaveLong(kAli, "RankBattle", 120);
    PlayerSaveUtility::SaveLong(kAli, "Ammo_iron", 5);
    PlayerSaveUtility::FlushNow(kAli);
  });
  Expect({
      {[] { return Ops::TakeCurrency(kAli, "bp", 500, kMe); },
       "Removed 120 BP from Ali. New BP: 0 (offline)"},
      {[] { return Ops::TakeCurrency(kAli, "bp", 500, kMe); }, "The player has no BP to remove."},
      {[] { return Ops::TakeItem(kAli, "iron", 2, kMe); },
       "Removed Gülle (iron) x2 from Ali. Now: 3 (offline)"},
      {[] { return Ops::TakeItem(kAli, "cannon_30", 1, kMe); },
       "Player is offline. Only ammo can be removed from an offline player."},
      {[] { return Ops::SetStaffRole(kAli, 1, kMe); },
       "Account 5 role set to moderator (offline, applies on next login)"},
      {[] { return Ops::SetStaffRole(55, 2, kMe); }, "Account not found."},
  });
  EXPECT_EQ(In(world.server(), [] { return PlayerSaveUtility::LoadLong(kAli, "Ammo_iron"); }), 3);
  In(world.server(), [] {
    std::filesystem::create_directories(PlayerSaveUtility::PlayersDirectory());
    WriteFile(PlayerSaveUtility::FilePath(9), "damaged");
    EXPECT_EQ(Ops::PlayerDetailJson(9),
              R"({"found":true,"acc":9,"online":false,"name":"","unreadable":true})");
  });
}

TEST_F(Console, PunishesAlsoOverARestart) {
  world.Arrive(kAli);
  Expect({
      {[] { return Ops::Ban(kAli, 0, "", kMe); }, "Duration must be between 1 and 525600 minutes."},
      {[] { return Ops::Ban(kAli, 525'601, "", kMe); }, "Duration must be between 1 and 525600 minutes."},
      {[] { return Ops::Mute(kAli, 60, "", kMe); }, "Account 5 muted for 60 minutes."},
      {[] { return Ops::Mute(kAli, 1, " floods\nthe chat ", kMe); }, "Account 5 muted for 1 minutes."},
      {[] { return Ops::Ban(kAli, 525'600, "script", kMe); }, "Account 5 banned for 525600 minutes."},
  });
  Expect({{[] { return Ops::Ban(99, 60, "a slip of the finger", kMe); }, "Account not found."},
          {[] { return Ops::Mute(99, 60, "", kMe); }, "Account not found."},
          {[] { return Ops::Unmute(99, kMe); }, "Account 99 unmuted."}});
  EXPECT_FALSE(In(world.server(), [] { return PlayerSaveUtility::SaveFileExists(99); }));
  world.Run(3s);  // he has time to read why
  Expect({{[] { return Ops::Kick(kAli, "", kMe); }, "Player is not online."}});
  world.StopServer();
  world.StartServer();
  const auto detail = [&] { return In(world.server(), [] { return Ops::PlayerDetailJson(kAli); }); };
  EXPECT_THAT(detail(), HasSubstr(R"("banned":true,"muted":true)"));
  EXPECT_THAT(detail(), HasSubstr(R"("reason":"floods the chat","by":"console")"));
  world.Run(61s);
  EXPECT_THAT(detail(), HasSubstr(R"("banned":true,"muted":false)"));
  Expect({{[] { return Ops::Unban(kAli, kMe); }, "Account 5 unbanned."}});
  EXPECT_THAT(detail(), HasSubstr(R"("banned":false,"muted":false)"));
}

TEST_F(Console, MovesNobodyByAMistake) {
  world.Arrive(kAli);
  world.Run(1s);
  const Vec2 before = Ship().position().Flat();
  const auto* location = Ship().Get<MapLocationOnline>();
  const auto teleport = [](float x, float y, int32_t map) {
    return [=] { return Ops::Teleport(kAli, x, y, map, -3, kMe); };
  };
  Expect({{teleport(NAN, 5, 3), "Invalid coordinates."},
          {teleport(100'001, 5, 3), "Coordinate out of range (+-100000)."},
          {teleport(5, 5, 3), "Coordinate is outside map 3/1. Valid range: X 0..132, Y 132..264"},
          {teleport(5, 5, 99), "There is no map 99/1."}});
  EXPECT_EQ(Ship().position().Flat(), before);
  EXPECT_TRUE(location->IsOn(1, 1));
  Expect({{teleport(50, 200, 3), "Ali teleported to 50, 200"}});
  EXPECT_EQ(location->mapNumber, 3);
}

// ---- Over HTTP

namespace {

struct ConsoleOverHttp : Console {
  ConsoleOverHttp() {
    setenv("VYK_CONSOLE_PORT", std::to_string(20'000 + getpid() % 40'000).c_str(), 1);
    std::filesystem::create_directories(world.server().dataFolder);
    In(world.server(), [&] {
      console = &world.server().scene.AddLasting<AdminConsoleServer>("Console");
      token = ReadFile(AdminConsoleServer::TokenPath()).value();
    });
  }

  Later<HttpAnswer> Send(const std::string& method, const std::string& path, const std::string& body = "") {
    return http->Send({.method = method,
                       .address = "http://127.0.0.1:" + std::to_string(console->ActivePort()) + path,
                       .body = body,
                       .headers = "X-Console-Token: " + token,
                       .timeout = 20s});
  }
  // Lets the game go on until the answer is there.
  HttpAnswer Ask(const std::string& method, const std::string& path, const std::string& body = "") {
    const Later<HttpAnswer> answer = Send(method, path, body);
    for (int i = 0; i < 10'000 && !answer.IsDone(); ++i) {
      std::this_thread::sleep_for(1ms);
      world.Run(10ms);
    }
    return answer.Wait();
  }

  AdminConsoleServer* console = nullptr;
  std::string token;
  std::unique_ptr<HttpClient> http = MakeHttpClient(world.server().settings, [](const auto&) {});
};

}  // namespace

TEST_F(ConsoleOverHttp, ShowsAndDoes) {
  EXPECT_EQ(std::filesystem::status(In(world.server(), AdminConsoleServer::TokenPath)).permissions(),
            std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
  EXPECT_THAT(Ask("GET", "/").body, HasSubstr("</html>"));
  world.Arrive(kAli);
  EXPECT_THAT(Ask("GET", "/api/live").body, HasSubstr(R"("players":[{"acc":5,"name":"Ali")"));
  world.Arrive(4, "Alican");
  world.Run(5s);
  EXPECT_THAT(Ask("GET", "/api/search?q=ali&limit=1").body, HasSubstr(R"("acc":5,"name":"Ali")"))
      << "whom it names exactly, however many others it fits";
  EXPECT_THAT(Ask("GET", "/api/player?acc=5").body,
              StartsWith(R"({"ok":true,"player":{"found":true,"acc":5,"online":true)"));
  EXPECT_THAT(Ask("GET", "/api/player?acc=5").body, HasSubstr(R"("live":{"acc":5,"name":"Ali")"));
  EXPECT_THAT(Ask("GET", "/api/player?acc=6").body,
              StartsWith(R"({"ok":true,"player":{"found":false,"acc":6},)"));
  EXPECT_EQ(Ask("POST", "/api/action", "op=give_currency&acc=5&currency=gold&amount=70").status, 200);
  EXPECT_EQ(Of<PlayerWalletOnline>().gold, 70);
  EXPECT_THAT(Ask("POST", "/api/action", "op=teleport&acc=5&x=&y=&map=&layer=").body,
              HasSubstr("Invalid coordinates."));
  // "Older ones": everything once, though a login leaves many events in one moment.
  std::vector<int64_t> read;
  for (std::string last; read.empty() || read.back() > 1;) {
    const HttpAnswer page = Ask("GET", "/api/history?limit=3" + last);
    const JsonValue json = JsonValue::Parse(page.body);
    const auto events = json.Find("events")->As<JsonValue::Array>();
    ASSERT_FALSE(events->empty()) << page.body;
    for (const JsonValue& event : *events) read.push_back(*event.Find("id")->As<int64_t>());
    last = fmt::format("&before={}&beforeId={}", *events->back().Find("t")->As<int64_t>(), read.back());
  }
  EXPECT_EQ(read.size(), static_cast<size_t>(read.front()));

  const struct {
    const char *method, *target, *body;
    int status;
  } cases[] = {{"GET", "/api/action?op=kick&acc=5", "", 405},
               {"POST", "/api/action?op=kick&acc=5", "", 400},
               {"POST", "/api/action", "op=Kick&acc=5", 400},
               {"GET", "/api/nothing", "", 404},
               {"GET", "/API/status", "", 404}};
  for (const auto& each : cases)
    EXPECT_EQ(Ask(each.method, each.target, each.body).status, each.status) << each.target;
}

TEST_F(ConsoleOverHttp, DoesNothingForWhomItCannotAnswer) {
  world.Arrive(kAli);
  const Later<HttpAnswer> answer =
      Send("POST", "/api/action", "op=give_currency&acc=5&currency=gold&amount=70");
  std::this_thread::sleep_for(100ms);  // the game stands still meanwhile
  In(world.server(), [&] { console->OnQuit(); });
  EXPECT_EQ(answer.Wait().status, 503);
  world.Run(1s);
  EXPECT_EQ(Of<PlayerWalletOnline>().gold, 0);
}
