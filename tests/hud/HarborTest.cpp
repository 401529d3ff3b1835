// What a captain finds in the harbour, and the spy who knows where others sail.
#include "common/maps/HarborZone.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "engine/Preferences.h"
#include "game/accounts/PlayerSpyOnline.h"
#include "game/accounts/view/SpyPanelUI.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/hud/TopPanelUI.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "game/travel/view/HarborWindow.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"
#include "ui/UiTextField.h"

namespace {

using testing::HasSubstr;

class Harbor : public Screen {
 protected:
  Harbor() {
    ComeToSea("Ali");
    CloseAll();
  }
  void CloseAll() {
    for (auto* window : scene.All<KitWindow>()) window->Close();
  }
  HarborWindow& window() { return *scene.First<HarborWindow>(); }
  void SailTo(Vec2 fromHarbor) {
    OfOwnShip<ShipMovement>()->ServerPlaceOnMap(1, 1, *HarborZone::TryGetPoint() + fromHarbor);
    Sail(1);
  }
  void Press(std::string_view card, std::string_view button) {
    Click(*scene.FindByName(card)->FindBelow(button)->Get<UiRect>());
    Sail(0.6);
  }
};

}  // namespace

TEST_F(Harbor, IsShownOnceToANewCaptainWhoRests) {
  program.preferences.Delete("VYK.HarborIntro.1");
  PlayerLoginBonusOnline::CalendarOffered().Raise();
  Sail(6);
  EXPECT_TRUE(scene.First<LoginBonusPanelUI>()->IsOpen()) << "today's gift comes first";
  EXPECT_FALSE(window().IsOpen());
  CloseAll();
  scene.First<TopPanelUI>()->StartLogoutCountdown();
  Sail(10);
  EXPECT_FALSE(window().IsOpen()) << "he is leaving";
  Click(OnScreen<UiRect>("CancelLogoutButton"));
  Sail(6);
  EXPECT_FALSE(window().IsOpen()) << "he has just closed a window";
  Sail(6);
  EXPECT_TRUE(window().IsOpen());
  CloseAll();
  Sail(30);
  EXPECT_FALSE(window().IsOpen());
}

TEST_F(Harbor, OpensWhenTheCaptainComesIn) {
  Sail(10);
  EXPECT_FALSE(window().IsOpen()) << "the game began here";
  SailTo({7, 0});
  SailTo({0, 1});
  EXPECT_TRUE(window().IsOpen());
  SailTo({7, 0});
  EXPECT_FALSE(window().IsOpen()) << "at sea it would be in the way";
  scene.First<MarketWindowV2>()->Open();
  SailTo({0, 1});
  EXPECT_FALSE(window().IsOpen()) << "it is busy with another window";

  CloseAll();
  SailTo({7, 0});
  auto& ship = *OfOwnShip<ShipMovement>();
  ship.MoveToWorldServer(*HarborZone::TryGetPoint());
  do Sail(0.5);
  while (ship.IsMoving());
  Sail(0.5);
  EXPECT_FALSE(window().IsOpen()) << "perhaps it only passes through";
  Sail(3);
  EXPECT_TRUE(window().IsOpen());
}

TEST_F(Harbor, ServesShipsThatLieThere) {
  auto& stats = *OfOwnShip<PlayerStatsOnline>();
  stats.currentHp = stats.maxHp * 72 / 100;
  SailTo({7, 0});
  window().Open();
  Sail(0.5);
  EXPECT_THAT(scene.Describe(), HasSubstr("Gövde %72."));
  Press("Character1", "ActionA");
  EXPECT_FALSE(OfOwnShip<PlayerRepairOnline>()->isRepairing);
  SailTo({0, 1});
  Press("Character1", "ActionA");
  EXPECT_TRUE(OfOwnShip<PlayerRepairOnline>()->isRepairing);
  EXPECT_THAT(scene.Describe(), HasSubstr("Tamir Sürüyor"));
  Press("Character2", "ActionA");
  EXPECT_TRUE(scene.First<MarketWindowV2>()->IsOpen());
  EXPECT_FALSE(window().IsOpen());
}

TEST_F(Harbor, HasASpyWhoAnswersInHisWindow) {
  OfOwnShip<PlayerWalletOnline>()->ServerAddPearl(500);
  Click(OnScreen<UiRect>("SpyButton"));
  Sail(0.2);
  auto& panel = *scene.First<SpyPanelUI>();
  scene.FindByName("SpyPanelUI")->GetBelow<UiTextField>()->Set("Ali");
  Click(OnScreen<UiRect>("SendSpy"));
  Sail(0.2);
  const auto& result = OnScreen<UiLabel>("Result");
  EXPECT_EQ(result.text, "Kendini casuslayamazsın.");
  panel.Close();
  OfOwnShip<PlayerSpyOnline>()->TargetSpyResult(true, "Veli konumu: 1/1 12 BE");
  EXPECT_TRUE(panel.IsOpen());
  EXPECT_EQ(result.text, "Veli konumu: 1/1 12 BE");
}
