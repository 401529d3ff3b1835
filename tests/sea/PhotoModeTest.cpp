#include "game/sea/PhotoMode.h"

#include <gtest/gtest.h>

#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/KitWindow.h"
#include "engine/TestProgram.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/sea/ScreenFrameManager.h"
#include "game/social/view/ChatPanelUI.h"
#include "render/Camera.h"
#include "support/AtSea.h"

TEST(PhotoMode, HidesTheInterfaceUntilItEnds) {
  Program program({.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}});
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  ComeToSea("Ali");
  Sail(2);  // all who have names are there
  const auto press = [](const char* key) {
    Input::Current().PressKey(key);
    Sail(0.1);
    Input::Current().ReleaseKey(key);
    Sail(0.1);
  };
  const auto isShown = [&](const char* canvas) {
    const Object* found = program.scene.FindByName(canvas);
    return found && found->Get<UiCanvas>()->IsEnabled();
  };
  const auto countMarks = [&] {
    constexpr const char* kMarks[] = {"Nameplate", "LocalSelectionRing", "HarborAnchor"};
    return std::ranges::count_if(kMarks, [&](const char* mark) { return program.scene.FindByName(mark); });
  };

  program.scene.First<ChatPanelUI>()->Show();
  press("Escape");
  press("F2");
  EXPECT_FALSE(isShown("Hud"));
  EXPECT_TRUE(isShown("PhotoModeHint"));
  press("H");
  EXPECT_EQ(countMarks(), 0);
  press("F3");
  Sail(1);
  EXPECT_NE(program.scene.Describe().find("Fotoğraf kaydedilemedi"), std::string::npos)
      << "there is no screen here, and the player hears of it";
  press("Enter");
  EXPECT_FALSE(Input::Current().isTyping) << "in a chat that he does not see";
  press("F2");
  EXPECT_TRUE(isShown("Hud"));
  EXPECT_EQ(countMarks(), 3);
  EXPECT_FALSE(isShown("PhotoModeHint"));

  press("F2");
  press("Escape");
  EXPECT_TRUE(isShown("Hud"));
  EXPECT_EQ(KitWindow::OpenCount(), 0) << "one press closes one layer";
  press("F2");
  OfOwnShip<PlayerStatsOnline>()->ServerTakeDamage(INT32_MAX, nullptr);
  Sail(0.1);
  EXPECT_TRUE(isShown("Hud")) << "there the captain chooses the way back";
  OfOwnShip<PlayerStatsOnline>()->CmdRequestRespawn();
  Sail(0.1);

  press("F2");
  Network::Current().Stop();
  Sail(0.2);
  EXPECT_FALSE(program.scene.First<PhotoMode>()->IsActive()) << "it ends with the game";
}

TEST(ScreenFrame, AClickBesideTheSeaSailsNowhere) {
  Program program({.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}});
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  ComeToSea("Ali");
  ScreenFrameManager::ApplyFrame(2);
  const auto sailsAfterClick = [](Vec2 share) {
    Input& input = Input::Current();
    input.mouse = input.screenSize * share;
    Sail(0.1);
    input.PressButton(0);
    Sail(0.1);
    input.ReleaseButton(0);
    Sail(0.5);
    return OfOwnShip<ShipMovement>()->IsMoving();
  };
  EXPECT_FALSE(sailsAfterClick({0.15f, 0.5f}));
  EXPECT_TRUE(sailsAfterClick({0.4f, 0.5f}));
}

TEST(ScreenFrame, IsNotOnPhotos) {
  Program program({.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}});
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  ComeToSea("Ali");
  ScreenFrameManager::ApplyFrame(2);
  const Rect all = {{0, 0}, {1, 1}}, framed = Camera::Main()->view;
  for (const Rect& view : {all, framed}) {
    Input::Current().PressKey("F2");
    Sail(0.1);
    Input::Current().ReleaseKey("F2");
    Sail(0.1);
    EXPECT_EQ(Camera::Main()->view.min, view.min);
  }
}
