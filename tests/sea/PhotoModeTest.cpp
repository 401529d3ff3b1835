#include "game/sea/PhotoMode.h"

#include <gtest/gtest.h>

#include "engine/TestProgram.h"
#include "support/AtSea.h"

TEST(PhotoMode, HidesTheInterfaceUntilItEnds) {
  Program program({.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}});
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  ComeToSea("Ali");
  PhotoMode::Start(program);
  const auto press = [](const char* key) {
    Input::Current().PressKey(key);
    Sail(0.1);
    Input::Current().ReleaseKey(key);
    Sail(0.1);
  };
  const auto isShown = [&](const char* canvas) {
    return program.scene.FindByName(canvas, Object::Which::All)->Get<UiCanvas>()->IsEnabled();
  };
  const auto hasNames = [&] { return program.scene.FindByName("Nameplate") != nullptr; };

  press("F2");
  EXPECT_FALSE(isShown("Hud"));
  EXPECT_TRUE(isShown("PhotoModeHint"));
  press("H");
  EXPECT_FALSE(hasNames());
  press("F3");
  Sail(1);
  EXPECT_NE(program.scene.Describe().find("Fotoğraf kaydedilemedi"), std::string::npos)
      << "there is no screen here, and the player hears of it";
  press("F2");
  EXPECT_TRUE(isShown("Hud") && hasNames());
  EXPECT_FALSE(isShown("PhotoModeHint"));

  press("F2");
  Network::Current().Stop();
  Sail(0.2);
  EXPECT_FALSE(program.scene.First<PhotoMode>()->IsActive()) << "it ends with the game";
}
