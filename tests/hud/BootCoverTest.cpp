#include "game/hud/BootCover.h"
#include "ui/Interface.h"
#include "ui/TestScreen.h"

namespace {

using Covers = Screen;

TEST_F(Covers, GoWhenNothingComes) {
  BootCover::Boot(program);
  const auto isThere = [this] { return scene.First<BootCover>() != nullptr; };
  Frames(199, 0.1);
  ASSERT_TRUE(isThere());
  const std::vector<Object*> hits = Interface::Current().HitsAt({10, 10});
  EXPECT_EQ(hits.front()->name(), "Background");
  Frame(0.2);
  Frame(0.2);
  EXPECT_TRUE(isThere());
  Frame(0.3);
  EXPECT_FALSE(isThere());
}

}  // namespace
