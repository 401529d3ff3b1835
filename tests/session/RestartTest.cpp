#include <gmock/gmock.h>

#include "base/AtomicFileUtility.h"
#include "base/Log.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/server/ServerRestartManager.h"
#include "support/CaptainWorld.h"
#include "ui/UiLabel.h"

namespace {

// Begins some minutes before the daily restart, fewer than an idle captain stays at sea.
struct RestartWorld : CaptainWorld {
  ServerRestartManager& restart;

  explicit RestartWorld(std::chrono::minutes before = 4min) : restart(Begin(*this, before)) {}
  void StartAgain(std::chrono::minutes before) {
    StopServer();
    StartServer();
    Begin(*this, before);
    Run(1s);
  }
  static ServerRestartManager& Begin(World& world, std::chrono::minutes before) {
    return *In(world.server(), [&] {
      Clock::Current().SetUtc(std::chrono::sys_days(std::chrono::June / 16 / 2026) + 9h - before);
      world.Run(50ms);  // the sea is there
      return world.server().scene.First<ServerRestartManager>();
    });
  }

  // From now on the disk refuses what a captain has earned, until the folder goes.
  Path RefuseAccount(int32_t account) {
    const Path blocked = In(server(), [=] { return PlayerSaveUtility::FilePath(account); }).string() + ".tmp";
    EXPECT_TRUE(server().files.FlushPendingWrites(10s));
    std::filesystem::create_directory(blocked);
    In(server(), [&] { PurseOf(account)->ServerAdd(12); });
    Run(1s);
    EXPECT_FALSE(server().files.FlushPendingWrites(100ms));
    return blocked;
  }
  void TakeAgain(const Path& blocked) {
    std::filesystem::remove(blocked);
    EXPECT_TRUE(server().files.FlushPendingWrites(10s));
  }
  static std::string Shown(Program& captain, std::string_view panel, std::string_view text) {
    return In(captain, [&] {
      const Object* object = Scene::Current().FindByName(panel);
      return object ? object->Find(text)->Get<UiLabel>()->text : "";
    });
  }
  static std::string Countdown(Program& captain) {
    return Shown(captain, "RestartCountdown", "CountdownText");
  }
};

}  // namespace

TEST(Restart, ComesEveryDayAndLeavesNothingUnsaved) {
  RestartWorld world;
  world.Arrive(5);
  world.Run(230s);
  EXPECT_FALSE(world.server().IsQuitting());
  In(world.server(), [&] { world.PurseOf(5)->ServerAdd(12); });
  world.Run(16s);
  EXPECT_TRUE(world.server().IsQuitting());
  const Path file = In(world.server(), [] { return PlayerSaveUtility::FilePath(5); });
  EXPECT_NE(ReadFile(file).value_or("").find("Gold\t12\n"), std::string::npos)
      << "on disk before the program ends";
}

TEST(Restart, KeepsTheNewDaysGiftForWhoComesBack) {
  RestartWorld world(1min);
  const auto logins = [&] {
    return world.ShipOf(5)->object().Get<PlayerLoginBonusOnline>()->totalLogins.Get();
  };
  world.Arrive(5);
  ASSERT_TRUE(world.RunUntil([&] { return logins() == 1; }));
  // The next look at his days, in half a minute, comes while the server goes down.
  In(world.server(),
     [] { Clock::Current().SetUtc(std::chrono::sys_days(std::chrono::June / 16 / 2026) + 9h - 28s); });
  world.Run(32s);
  EXPECT_EQ(logins(), 1) << "he would not see it";
  world.Run(3s);
  EXPECT_TRUE(world.server().IsQuitting());
  world.StartAgain(-1min);
  world.Arrive(5);
  EXPECT_TRUE(world.RunUntil([&] { return logins() == 2; }));
}

TEST(Restart, WaitsForADiskThatTakesNothing) {
  RestartWorld world;
  world.Arrive(5);
  const Path file = In(world.server(), [] { return PlayerSaveUtility::FilePath(5); });
  const Path blocked = world.RefuseAccount(5);
  const LogRecorder log;
  world.Run(280s);
  EXPECT_FALSE(world.server().IsQuitting());
  EXPECT_TRUE(log.Has("Yeniden başlatma BEKLİYOR"));
  EXPECT_TRUE(world.PurseOf(5)) << "the game goes on";

  world.TakeAgain(blocked);
  world.Run(10s);
  EXPECT_TRUE(world.server().IsQuitting());
  EXPECT_NE(ReadFile(file).value_or("").find("Gold\t12\n"), std::string::npos);
}

TEST(Restart, OnRequestWaitsForTheDiskUnseenAndCountsDownAnew) {
  RestartWorld world;
  Program& ali = world.Arrive(5);
  const Path blocked = world.RefuseAccount(5);
  const auto request = [&] {
    In(world.server(), [&] { EXPECT_TRUE(world.restart.ServerStartManualRestart(5, "Ayşe")); });
    world.Run(8s);
    EXPECT_EQ(world.Countdown(ali), "");
    EXPECT_TRUE(world.restart.IsWaitingForTheDisk());
  };
  request();
  In(world.server(), [&] { EXPECT_TRUE(world.restart.ServerCancelManualRestart()); });
  EXPECT_FALSE(world.restart.IsWaitingForTheDisk());
  request();
  world.TakeAgain(blocked);
  world.Run(5s);
  EXPECT_THAT(world.Countdown(ali), testing::HasSubstr("SUNUCU 2"));
  In(world.server(), [&] { EXPECT_TRUE(world.restart.ServerCancelManualRestart()); });
  world.Run(200s);
  EXPECT_FALSE(world.server().IsQuitting());
  world.Run(30s);
  EXPECT_TRUE(world.server().IsQuitting()) << "the daily one comes all the same";
}

TEST(Restart, CountsDownOnRequestAndCanBeCalledOff) {
  RestartWorld world;
  In(world.server(), [&] {
    EXPECT_TRUE(world.restart.ServerStartManualRestart(1, "Ayşe"));
    EXPECT_FALSE(world.restart.ServerStartManualRestart(60, "Ayşe"));
  });
  world.Run(4s);
  In(world.server(), [&] { EXPECT_TRUE(world.restart.ServerCancelManualRestart()); });
  world.Run(20s);
  EXPECT_FALSE(world.server().IsQuitting());
  In(world.server(), [&] {
    EXPECT_FALSE(world.restart.ServerCancelManualRestart());
    EXPECT_TRUE(world.restart.ServerStartManualRestart(1, "Ayşe"));
  });
  world.Run(10500ms);
  EXPECT_TRUE(world.server().IsQuitting()) << "five seconds at least, then five of grace";
}

TEST(Restart, EndsFightsHalfAMinuteBefore) {
  RestartWorld world;
  int explosions = 0;
  world.restart.explodeDamagedNpcs.SubscribeForever([&] { ++explosions; });
  In(world.server(), [&] { world.restart.ServerStartManualRestart(40, "Ayşe"); });
  world.Run(9s);
  EXPECT_EQ(explosions, 0);
  world.Run(2s);
  EXPECT_EQ(explosions, 1);
  In(world.server(), [&] {
    world.restart.ServerCancelManualRestart();
    world.restart.ServerStartManualRestart(10, "Ayşe");
    world.restart.ServerCancelManualRestart();
  });
  EXPECT_EQ(explosions, 2) << "a short countdown begins with it";
  world.Run(195s);
  EXPECT_EQ(explosions, 2);
  world.Run(10s);
  EXPECT_EQ(explosions, 3) << "the daily restart's";
}

TEST(Restart, IsToldToEveryPlayer) {
  RestartWorld world(6min);
  Program& ali = world.Arrive(5);
  world.Run(1s);
  In(world.server(), [&] { world.restart.ServerStartManualRestart(5, "Ayşe"); });
  world.Run(2500ms);
  EXPECT_EQ(world.Countdown(ali), "SUNUCU 3 SANİYE İÇİNDE YENİDEN BAŞLIYOR");
  In(world.server(), [&] { world.restart.ServerCancelManualRestart(); });
  world.Run(100ms);
  EXPECT_EQ(world.Countdown(ali), "");

  world.Run(60s);
  In(ali, [] { Input::Current().mouse = {100, 100}; });  // the captain is still there
  EXPECT_EQ(world.Shown(ali, "RestartWarning", "Message"),
            "⚠️ Sunucu 5 dakika sonra yeniden başlıyor!");
  world.Run(298s);
  EXPECT_TRUE(In(ali, [] { return Network::Current().IsConnected(); }));
  world.Run(4s);
  EXPECT_FALSE(In(ali, [] { return Network::Current().IsConnected(); }))
      << "sent home before the server ends";
  EXPECT_THAT(world.ScreenOf(ali), testing::HasSubstr("Sunucu yeniden başlatılıyor..."));
}

TEST(Restart, FollowsAClockThatJumpsAndComesOnceADay) {
  RestartWorld world(1h);
  Program& ali = world.Arrive(5);
  std::vector<std::string> warnings;
  In(ali, [&] {
    ServerRestartManager::WarningSeen().SubscribeForever(
        [&](const std::string& text) { warnings.push_back(text); });
  });
  const auto jump = [&](std::chrono::minutes by) {
    In(world.server(), [by] { Clock::Current().SetUtc(Clock::Current().UtcNow() + by); });
    world.Run(3s);
  };
  jump(365 * 24h);
  EXPECT_THAT(warnings, testing::ElementsAre(testing::HasSubstr("30 dakika")));
  jump(-365 * 24h);
  world.Run(40min);
  EXPECT_FALSE(world.server().IsQuitting()) << "nine has not come";
  jump(30min);
  world.Run(14min);
  EXPECT_FALSE(world.server().IsQuitting()) << "everybody has been told of twenty minutes";
  world.Run(7min);
  EXPECT_TRUE(world.server().IsQuitting());

  world.StartAgain(5min);  // the clock was put back
  world.Run(10min);
  EXPECT_FALSE(world.server().IsQuitting());
}

TEST(Restart, ThatNobodySawIsMadeUpForOnce) {
  RestartWorld world;
  const auto rankOf = [&](int32_t account) {
    return In(world.server(),
              [=] { return RankingManagerOnline::Instance()->ServerGetRankIdByAccount(account); });
  };
  const auto score = [&](int32_t account, int64_t battle) {
    In(world.server(), [=] {
      RankingManagerOnline::ServerSavePlayerSnapshot(
          {.accountId = account, .name = "Veli", .battle = battle});
    });
    world.Run(1s);
  };
  world.Run(1s);
  score(30, 50'000);
  EXPECT_EQ(rankOf(30), 0);
  const Path ranks = world.server().dataFolder / "ranking/daily_ranks.dat", aside = ranks.string() + ".aside";
  world.StopServer();
  std::filesystem::rename(ranks, aside);
  std::filesystem::create_directory(ranks);
  world.StartServer();
  RestartWorld::Begin(world, 1min);
  world.Run(75s);
  EXPECT_TRUE(world.server().IsQuitting()) << "at nine, though it could not read who has which rank";
  std::filesystem::remove(ranks);
  std::filesystem::rename(aside, ranks);
  world.StartAgain(-10min);
  EXPECT_EQ(rankOf(30), 19);
  score(31, 90'000);
  world.StartAgain(-60min);
  EXPECT_EQ(rankOf(31), 0) << "not before tomorrow";
}
