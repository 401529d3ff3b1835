#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/staff/AdminSystem.h"
#include "game/staff/Punishments.h"
#include "game/staff/view/AdminPanelUI.h"
#include "game/staff/view/AdminToolsWindow.h"
#include "game/staff/view/StaffDesk.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"
#include "ui/UiTextField.h"

namespace {

class StaffWindows : public Screen {
 protected:
  StaffWindows() { ComeToSea("Deniz"); }  // the host is an administrator

  void Write(std::string_view field, std::string text) { OnScreen<UiTextField>(field).Set(std::move(text)); }
};

}  // namespace

TEST_F(StaffWindows, LiftTheBanOfOneAshoreByHisNumber) {
  constexpr int32_t kVeli = 77;
  PlayerSaveUtility::SaveInt(kVeli, "StaffRole", 0);
  PlayerSaveUtility::FlushNow(kVeli);
  Punishments::Ban(kVeli, 0, "script", "Deniz");
  scene.First<AdminPanelUI>()->Open();
  PressButton("PagePunishments");
  PressButton("UnbanButton");
  EXPECT_TRUE(Punishments::IsAccountBanned(kVeli)) << "no number is typed";
  Write("SearchInput", "77");
  PressButton("SearchButton");
  PressButton("UnbanButton");
  EXPECT_FALSE(Punishments::IsAccountBanned(kVeli));
}

TEST_F(StaffWindows, WorkOnTheSelectedCaptain) {
  auto& panel = *scene.First<AdminPanelUI>();
  const auto& wallet = *OfOwnShip<PlayerWalletOnline>();
  const int64_t gold = wallet.gold;
  panel.Open();
  PressButton("PageEconomy");
  auto& amount = OnScreen<UiTextField>("EconomyAmountInput");
  amount.Activate();
  Frame();
  Key("Tab");
  EXPECT_TRUE(amount.HasKeyboard()) << "Enter in the field below changes a rule for everybody";
  amount.Set("1500");
  PressButton("GiveEconomyButton");
  EXPECT_EQ(wallet.gold, gold) << "nobody is selected";
  Write("SearchInput", "1");
  PressButton("SearchButton");
  EXPECT_EQ(AdminSelectedPlayer::Instance->playerName, "Deniz");
  PressButton("GiveEconomyButton");
  EXPECT_EQ(wallet.gold, gold + 1500);
  Write("BonusLimitInput", "3");
  PressButton("BonusLimitSaveButton");
  EXPECT_EQ(OnScreen<UiTextField>("BonusLimitInput").text(), "");
  PressButton("PagePlayers");
  Write("RenameInput", " Mavi ");
  PressButton("RenameButton");
  EXPECT_EQ(AdminSelectedPlayer::Instance->playerName, "Mavi");
  EXPECT_EQ(OnScreen<UiTextField>("RenameInput").text(), "");

  PressButton("AdminToolsButton");
  EXPECT_FALSE(panel.IsOpen());
  PressButton("SelectedPlayer");
  PressButton("Map4/2");
  EXPECT_EQ(OfOwnShip<MapLocationOnline>()->MapCode(), "4/2");
  Key("Escape");
  Sail(0.3);
  EXPECT_TRUE(panel.IsOpen()) << "in whose place the tools were";

  PressButton("AdminToolsButton");
  OfOwnShip<AdminSystem>()->role = StaffRole::Player;
  Sail(0.3);
  EXPECT_FALSE(scene.First<AdminToolsWindow>()->IsOpen());
  EXPECT_FALSE(panel.IsOpen());
  panel.Open();
  EXPECT_FALSE(panel.IsOpen());
}
