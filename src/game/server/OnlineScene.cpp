#include "game/server/OnlineScene.h"

#include "common/content/Catalogues.h"
#include "common/maps/MapInterestManagement.h"
#include "common/maps/SeaWorld.h"
#include "common/maps/navigation/NavGridPrewarmer.h"
#include "common/windows/MenuWindowGroup.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/TooltipUI.h"
#include "game/accounts/PlayerShip.h"
#include "game/accounts/view/CaptainProfileWindow.h"
#include "game/accounts/view/RuntimePathInputUI.h"
#include "game/accounts/view/SimpleLoginUI.h"
#include "game/accounts/view/SpyPanelUI.h"
#include "game/accounts/view/TitlesWindow.h"
#include "game/economy/AuctionManager.h"
#include "game/economy/LiveMarket.h"
#include "game/economy/LootSpawnerOnline.h"
#include "game/economy/SeaLoot.h"
#include "game/economy/view/EquipmentLoadoutWindow.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/economy/view/MojoWindowV2.h"
#include "game/economy/view/ShipPanelUI.h"
#include "game/economy/view/WorkshopWindow.h"
#include "game/hud/ActiveBuffUI.h"
#include "game/hud/AllyRepairButtonUI.h"
#include "game/hud/BottomPanelUI.h"
#include "game/hud/CaptainGuideWindow.h"
#include "game/hud/CombatInfoPanelUI.h"
#include "game/hud/DeathRespawnUI.h"
#include "game/hud/HotbarPanelUI.h"
#include "game/hud/HudConfigManager.h"
#include "game/hud/LogbookWindowV2.h"
#include "game/hud/MinimapController.h"
#include "game/hud/NetStatsHud.h"
#include "game/hud/SeaMapCoordinateOverlay.h"
#include "game/hud/TalismanChannelCountdownUI.h"
#include "game/hud/TopPanelUI.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/MonsterSpawner.h"
#include "game/npc/NpcSpawner.h"
#include "game/platform/FrameRateLabel.h"
#include "game/platform/SettingsMenuV2.h"
#include "game/platform/TouchControls.h"
#include "game/progression/EventQuestManager.h"
#include "game/progression/PvpDeeds.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/progression/view/FirstStepsTracker.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "game/progression/view/QuestCoordMarkers.h"
#include "game/progression/view/QuestTrackerUI.h"
#include "game/progression/view/QuestWindowV2.h"
#include "game/progression/view/RankingWindowV2.h"
#include "game/progression/view/SeasonLeagueWindow.h"
#include "game/progression/view/TrophyRoomPanelUI.h"
#include "game/progression/view/WeeklyContractsWindow.h"
#include "game/sea/BattleFx.h"
#include "game/sea/ScreenFrameManager.h"
#include "game/sea/SeaCameraController.h"
#include "game/sea/ZoomSliderStyle.h"
#include "game/server/CorvaneNetworkManager.h"
#include "game/server/ServerRestartManager.h"
#include "game/server/view/RestartCountdownUI.h"
#include "game/server/view/RestartWarningUI.h"
#include "game/store/GrantQueueWatcher.h"
#include "game/travel/view/HarborWindow.h"
#include "game/travel/view/HuntMapLeaveButtonUI.h"
#include "game/travel/view/MapChangeButtonUI.h"
#include "game/travel/view/MapTitleUI.h"
#include "game/travel/view/WorldMapUI.h"

void AddSharedThings(Scene& sea) {
  sea.Instantiate("ServerRestart");
  sea.Instantiate(AuctionManager::Template);
  sea.Instantiate(EventQuestManager::Template);
}

void PrepareOnlineGame(Program& program) {
  Scene& scene = program.scene;
  RegisterPlayerShip(scene);
  RegisterEnemies(scene);
  RegisterSeaLoot(scene);
  RegisterAuction(scene);
  RegisterEventQuests(scene);
  scene.RegisterTemplate("ServerRestart", [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<ServerRestartManager>();
  });
  scene.RegisterScene(std::string(kSeaScene), [](Scene& sea) {
    BuildSeaWorld(sea, Content());
    if (Program::Current().showsInterface) {
      sea.Build("Main Camera", [](Object& object) {
        object.Add<Camera>().size = 15;
        object.Add<SeaCameraController>();
      });
      UiRect& hud = UiCanvas::AddOverScreen(sea, "Hud").rect();
      SeaMapCoordinateOverlay::AddTo(hud);  // below all panels
      // First what others put their buttons on.
      TopPanelUI::AddTo(hud);
      MinimapController::AddTo(hud);
      NetStatsHud::AddTo(hud);
      RewardMessageUI::AddTo(hud);
      MapTitleUI::AddTo(hud);
      MapChangeButtonUI::AddTo(hud);
      HuntMapLeaveButtonUI::AddTo(hud);
      TalismanChannelCountdownUI::AddTo(hud);
      WorldMapUI::AddTo(hud);
      HotbarPanelUI::AddTo(hud);
      BottomPanelUI::AddTo(hud);
      AllyRepairButtonUI::AddTo(hud);
      CombatInfoPanelUI::AddTo(hud);
      ActiveBuffUI::AddTo(hud);
      ZoomSliderStyle::AddTo(hud);
      DeathRespawnUI::AddTo(hud);
      MarketWindowV2::AddTo(sea);
      ShipPanelUI::AddTo(sea);
      MojoWindowV2::AddTo(sea);
      EquipmentLoadoutWindow::AddTo(sea);
      WorkshopWindow::AddTo(sea);
      QuestWindowV2::AddTo(sea);
      TrophyRoomPanelUI::AddTo(sea);
      LoginBonusPanelUI::AddTo(sea);
      WeeklyContractsWindow::AddTo(sea);
      LogbookWindowV2::AddTo(sea);
      CaptainGuideWindow::AddTo(sea);
      CaptainProfileWindow::AddTo(sea);
      TitlesWindow::AddTo(sea);
      // Below the minimap: what the captain has set out to do.
      UiRect& tasks = UiRect::Add(hud, "Tasks").Put({1, 1}, {1, 1}, {-12, -372}, {290, 150});
      FirstStepsTracker::AddTo(tasks);
      RankingWindowV2::AddTo(sea);
      SeasonLeagueWindow::AddTo(sea);
      HarborWindow::AddTo(sea);
      SpyPanelUI::AddTo(sea);
      QuestTrackerUI::AddTo(tasks);
      SettingsMenuV2::AddTo(sea);
      TouchControls::AddTo(hud);
      FrameRateLabel::AddTo(hud);
      RestartCountdownUI::AddTo(hud);
      RestartWarningUI::AddTo(hud);
      TooltipUI::AddTo(hud);
      HudLayout::AddTo(hud);
      HudConfigManager::AddTo(hud);
      sea.Add("MenuWindowGroup").Add<MenuWindowGroup>();
      sea.Add("RuntimePathInput").Add<RuntimePathInputUI>();
      sea.Add("BattleFx").Add<BattleFx>();
      ScreenFrameManager::AddTo(sea);
      sea.Add("QuestCoordMarkers").Add<QuestCoordMarkers>();
    }
    sea.Add("MapInterestManagement").Add<MapInterestManagement>();
    sea.Add("NavGridPrewarmer").Add<NavGridPrewarmer>();
    AddSharedThings(sea);
    sea.Add("NpcSpawner").Add<NpcSpawner>();
    sea.Add("MonsterSpawner").Add<MonsterSpawner>();
    sea.Add("LootSpawner").Add<LootSpawnerOnline>();
    sea.Add("PvpDeeds").Add<PvpDeeds>();
    sea.Add("LiveMarket").Add<LiveMarket>();
    sea.Add("Rankings").Add<RankingManagerOnline>();
    sea.Add("GrantQueue").Add<GrantQueueWatcher>();
  });
  scene.RegisterScene("Login", BuildLoginScene);
  Object& network = scene.Add("Network");
  scene.KeepAcrossScenes(network);
  auto& manager = network.Add<CorvaneNetworkManager>();
  manager.onlineScene = kSeaScene;
  manager.playerTemplate = kPlayerShipTemplate;
}
