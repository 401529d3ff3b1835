#include "common/maps/OwnShip.h"
#include "common/windows/LogbookPanelUI.h"
#include "game/accounts/view/FlagWindow.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/staff/view/AdminShipsWindow.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"

TEST_F(Screen, WhoSinksWithWindowsOpenFindsTheWayBack) {
  ComeToSea("Ali");
  FlagWindow::OpenIn(scene);
  AdminShipsWindow::OpenIn(scene);
  auto& ship = *OfOwnShip<PlayerStatsOnline>();
  ship.ServerTakeDamage(ship.currentHp);
  Sail(2);
  ASSERT_TRUE(ship.isDead);
  EXPECT_FALSE(OnScreen<UiButton>("RepairButton").isInteractable);
  Click(OnScreen<UiRect>("ExitButton"));
  EXPECT_FALSE(Program::Current().IsQuitting()) << "the tap was for the ship that has just sunk";
  Sail(2);
  Click(OnScreen<UiRect>("RespawnButton"));
  Sail(1);
  EXPECT_FALSE(ship.isDead);
  // Perhaps there was something to pick up where the ship came back.
  EXPECT_THAT(
      scene.First<LogbookPanelUI>()->GetEntriesNewestFirst(),
      testing::Contains(testing::Field(&LogbookPanelUI::LogEntry::message, "Düşman tarafından batırıldın.")));
}
