// The play screen with everything on: long numbers, and a menu open with all its entries.
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "game/hud/BottomPanelUI.h"
#include "game/hud/HotbarPanelUI.h"
#include "game/hud/MinimapController.h"
#include "game/hud/NetStatsHud.h"
#include "game/hud/SeaMapCoordinateOverlay.h"
#include "game/hud/TopBarDrawers.h"
#include "game/hud/TopCurrencyUI.h"
#include "game/hud/TopPanelUI.h"

void ShowPlayScreen(Scene& scene) {
  ShowHarbour(scene);
  UiRect& hud = UiCanvas::AddOverScreen(scene, "Hud").rect();
  TopPanelUI::AddTo(hud);
  scene.First<TopCurrencyUI>()->SetCurrencies(1'284'500, 999'999, 888'888'888'888'888);
  for (const char* entry : {"GuildButton", "GroupButton", "FriendsButton", "CaptainProfileButton",
                            "DuelButton", "ChatButton", "InviteButton", "ShipPanelButton", "HarborButton",
                            "QuestButton", "LogbookButton", "TrophyButton", "WeeklyContractsButton",
                            "MarketButton", "EventPuzzleButton", "RankingButton", "SeasonLeagueButton"}) {
    TopBarDrawers::Offer(entry, {hud, [] {}});
  }
  MinimapController::AddTo(hud);
  for (const auto& [corner, icon] : {std::pair{Vec2{-1, 1}, "Icons/icon_spy"},
                                     {{1, 1}, "Icons/icon_settings"},
                                     {{-1, -1}, "Icons/icon_help"},
                                     {{1, -1}, "Icons/icon_map"}}) {
    MinimapController::AddCornerButton(corner, "Corner", icon, "", {hud, [] {}});
  }
  HotbarPanelUI::AddTo(hud);
  BottomPanelUI::AddTo(hud);
  NetStatsHud::AddTo(hud);
  SeaMapCoordinateOverlay::AddTo(hud);
  scene.FindByName("Group_Quests")->Get<UiButton>()->Press();
}
