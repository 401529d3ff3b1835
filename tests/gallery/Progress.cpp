// What leads a captain on, as one who has sailed for a while sees it.
#include "common/content/Catalogues.h"
#include "common/maps/SeaWorld.h"
#include "common/saving/PlayerModule.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerShip.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/progression/EventQuestManager.h"
#include "game/progression/PlayerDailyMissionsOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerRankingRequestOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/PlayerWeeklyContractsOnline.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "game/progression/view/QuestTrackerUI.h"
#include "game/progression/view/QuestWindowV2.h"
#include "game/progression/view/RankingWindowV2.h"
#include "game/progression/view/SeasonLeagueWindow.h"
#include "game/progression/view/TrophyRoomPanelUI.h"
#include "game/progression/view/WeeklyContractsWindow.h"
#include "net/Network.h"

namespace {

UiRect& PutToSea(Scene& scene) {
  Network& network = Network::Current();
  network.StartHost();
  BuildSeaWorld(scene, Content());
  RegisterPlayerShip(scene);
  RegisterEventQuests(scene);
  network.Spawn(scene.Instantiate(EventQuestManager::Template));
  Object& ship = scene.Instantiate(kPlayerShipTemplate);
  ship.Get<PlayerIdentityOnline>()->playerId = 7;
  network.SpawnPlayer(*network.hostConnection(), ship);
  for (const auto& part : ship.components()) {
    if (auto* module = CastComponent<PlayerModule>(part.get())) module->ServerLoad(7);
  }
  UiRect& hud = UiCanvas::AddOverScreen(scene, "Hud").rect();
  UiRect::Add(hud, "Sea").Stretch().object().Add<UiImage>().color = Color::Hex(0x1B5A7B);
  return hud;
}

template <class Part>
Part& Own() {
  return *Network::Current().localPlayer()->object().Get<Part>();
}

}  // namespace

void ShowQuests(Scene& scene) {
  UiRect& hud = PutToSea(scene);
  Own<PlayerLevelOnline>().ServerAddQuestXp(7'500);
  auto& quests = Own<PlayerQuestOnline>();
  quests.ServerTryAcceptQuest("lv1_quest1");
  quests.ServerNotifyKill("Red Korsar", QuestGoalType::KillNPC);
  quests.ServerTryAcceptQuest("event_quest1");
  QuestTrackerUI::AddTo(hud);
  QuestWindowV2::AddTo(scene).Open();
}

void ShowLoginCalendar(Scene& scene) {
  PutToSea(scene);
  auto& logins = Own<PlayerLoginBonusOnline>();
  logins.monthKey = "2025-12";
  logins.monthLogins = 9;
  logins.totalLogins = 25;
  logins.stagesClaimed = 2;
  LoginBonusPanelUI::AddTo(scene).Open();
}

void ShowTrophies(Scene& scene) {
  PutToSea(scene);
  auto& trophies = Own<PlayerTrophyOnline>();
  Own<PlayerWalletOnline>().ServerAddGold(10'000'000);
  Own<PlayerWalletOnline>().ServerAddPearl(10'000'000);
  PlayerTrophyOnline::ServerAdd(trophies.object(), "hit:Gloomtide", 640);
  for (const char* key : {"hit:Glacier Isopod", "hit:Moonfin Shark", "hit:Reefclaw Crab", "hit:Red Korsar",
                          "hit:Gallows Crew", "hit:Silver Cutlass"})
    PlayerTrophyOnline::ServerAdd(trophies.object(), key, 1000);
  trophies.CmdUpgradeSlot("shelf_1", 0, 0);
  trophies.CmdUpgradeSlot("shelf_1", 1, 0);
  trophies.CmdAssignTrophyToSlot("shelf_1", 0, "t_frozen_heart");
  auto& missions = Own<PlayerDailyMissionsOnline>();
  missions.ServerAddProgress(missions.Missions()[0]->requirementKey, 1000);
  auto& window = TrophyRoomPanelUI::AddTo(scene);
  window.Open();
  window.ShowPage(false);  // and not the finished mission
  Input& input = Input::Current();
  input.mouse = input.screenSize * Vec2{0.6f, 0.63f};
}

void ShowMissions(Scene& scene) {
  PutToSea(scene);
  auto& missions = Own<PlayerDailyMissionsOnline>();
  const auto today = missions.Missions();
  missions.ServerAddProgress(today[0]->requirementKey, 1000);
  missions.ServerAddProgress(today[1]->requirementKey, 1000);
  missions.ServerAddProgress(today[2]->requirementKey, 1);
  missions.CmdClaim(today[0]->id);
  auto& window = TrophyRoomPanelUI::AddTo(scene);
  window.Open();
  window.ShowPage(true);
}

void ShowContracts(Scene& scene) {
  PutToSea(scene);
  for (const auto& [key, amount] :
       {std::pair{"sink_npc", 143}, {"kill_monster", 100}, {"glitter_pickup", 300}})
    PlayerWeeklyContractsOnline::ServerForward(Own<PlayerQuestOnline>().object(), key, amount);
  auto& contracts = Own<PlayerWeeklyContractsOnline>();
  contracts.ServerClaim(contracts.weekKey, "week_monsters");
  WeeklyContractsWindow::AddTo(scene).Open();
}

namespace {

std::vector<RankingEntry> TwentyCaptains() {
  std::vector<RankingEntry> captains;
  for (int32_t place = 1; place <= 20; ++place)
    captains.push_back({place, place, place % 3 ? "Ömer" : "Wwwwwwwwwwwwwwwwwwww", 98'765'432'100 / place});
  captains[1].playerName = "<color=red>Veli</color>";
  return captains;
}

}  // namespace

void ShowRanking(Scene& scene) {
  PutToSea(scene);
  Own<PlayerRankingStatsOnline>().battlePoint = 1'700;
  RankingWindowV2::AddTo(scene).Open();
  Own<PlayerRankingRequestOnline>().TargetReceiveRanking(RankingType::ExperiencePoints, TwentyCaptains(), 4);
}

void ShowSeasonLeague(Scene& scene) {
  PutToSea(scene);
  SeasonLeagueWindow::AddTo(scene).Open();
  Own<PlayerRankingRequestOnline>().TargetSeasonInfo({.seasonId = "2025-12",
                                                      .endUnix = 1'767'225'600,
                                                      .myScore = 24'691'358'025,
                                                      .myPlace = 4,
                                                      .top = TwentyCaptains(),
                                                      .rewardSeasonId = "2025-11",
                                                      .rewardPlace = 2,
                                                      .rewardScore = 12'340,
                                                      .rewardGold = 2'000'000,
                                                      .rewardPearl = 30'000});
}
