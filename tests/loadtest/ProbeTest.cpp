#include "engine/CommandLine.h"
#include "game/loadtest/Bot.h"
#include "net/MemoryTransport.h"
#include "render/Picture.h"
#include "ui/TestScreen.h"
#include "ui/UiControl.h"
#include "ui/UiLabel.h"

struct Probe : Screen {};

TEST_F(Probe, ClicksOnlyWhatAPlayerCouldClick) {
  UiRect& rect = UiRect::Add(canvas.rect(), "Button");
  auto& button = rect.object().Add<UiButton>();
  UiRect& label = UiRect::Add(rect, "Label");
  int clicks = 0;
  button.onClick.SubscribeForever([&] { ++clicks; });
  LoadTestMode::Bot::ClickUi(label.object());
  EXPECT_EQ(clicks, 0);
  LoadTestMode::Bot::ClickUi(rect.object());
  EXPECT_EQ(clicks, 1);
  button.isInteractable = false;
  LoadTestMode::Bot::ClickUi(rect.object());
  EXPECT_EQ(clicks, 1);
}

TEST_F(Probe, KeepsAPictureOfTheFrame) {
  const TemporaryFolder folder;
  program.commandLine = CommandLine({"-loadtestlog", folder.path().string()});
  Picture::Current().capture = [] { return std::make_shared<Texture>(2, 1, std::vector<uint8_t>(8, 255)); };
  MemoryNetwork nowhere;
  auto& bot = scene.Add("Bot").Add<LoadTestMode::Bot>(1);
  bot.connect = [&] { return nowhere.Connect(); };
  const Routine shot = bot.Shot("dm_1.png");
  EXPECT_FALSE(std::filesystem::exists(folder.path() / "dm_1.png"));
  Frame();
  EXPECT_FALSE(shot.IsRunning());
  EXPECT_TRUE(ReadFile(folder.path() / "dm_1.png").value().starts_with("\x89PNG"));
}
