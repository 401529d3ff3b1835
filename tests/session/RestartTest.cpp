#include <gtest/gtest.h>

#include "Captains.h"

namespace {

// The captains' world with its restart manager, ten minutes before the daily restart.
struct RestartWorld : CaptainWorld {
  ServerRestartManager& restart;
  std::vector<std::string> heard;

  RestartWorld() : restart(Make(*this)) {}
  static ServerRestartManager& Make(World& world) {
    world.Run(50ms);  // the server loads its scene first
    return In(world.server(), [&]() -> ServerRestartManager& {
      Object& object = world.server().scene.Instantiate("Restart");
      Network::Current().Spawn(object);
      return *object.Get<ServerRestartManager>();
    });
  }
};

}  // namespace

TEST(Restart, ComesEveryDayAndLeavesNothingUnsaved) {
  RestartWorld world;
  world.SignIn(5);
  ASSERT_TRUE(world.RunUntil([&] { return world.PurseOf(5) != nullptr; }));
  world.Run(590s);
  EXPECT_FALSE(world.server().IsQuitting());
  In(world.server(), [&] { world.PurseOf(5)->ServerAdd(12); });
  world.Run(16s);
  EXPECT_TRUE(world.server().IsQuitting());
  const Path file = In(world.server(), [] { return PlayerSaveUtility::FilePath(5); });
  EXPECT_NE(ReadFile(file).value_or("").find("Gold\t12\n"), std::string::npos) << "on disk before the program ends";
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
