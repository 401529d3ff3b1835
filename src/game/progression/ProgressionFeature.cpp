#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/Feature.h"
#include "game/progression/EventQuestManager.h"
#include "game/progression/PlayerBattleRankOnline.h"
#include "game/progression/PlayerDailyMissionsOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerLoginBonusOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerRankOnline.h"
#include "game/progression/PlayerRankingRequestOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/PlayerWeeklyContractsOnline.h"
#include "game/progression/PvpDeeds.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "game/progression/view/QuestCoordMarkers.h"
#include "game/progression/view/QuestTrackerUI.h"
#include "game/progression/view/QuestWindowV2.h"
#include "game/progression/view/RankingWindowV2.h"
#include "game/progression/view/SeasonLeagueWindow.h"
#include "game/progression/view/TrophyRoomPanelUI.h"
#include "game/progression/view/WeeklyContractsWindow.h"

namespace {

void AddToProgram(Program& program) {
  RegisterEventQuests(program.scene);
}

void AddToShip(Object& ship) {
  ship.Add<PlayerQuestOnline>();
  ship.Add<PlayerLevelOnline>();
  ship.Add<PlayerLoginBonusOnline>();
  ship.Add<PlayerWeeklyContractsOnline>();
  ship.Add<PlayerRankingStatsOnline>();
  ship.Add<PlayerRankOnline>();
  ship.Add<PlayerBattleRankOnline>();
  ship.Add<PlayerTrophyOnline>();
  ship.Add<PlayerDailyMissionsOnline>();
  ship.Add<PlayerRankingRequestOnline>();
}

void AddToSea(Scene& sea) {
  sea.Instantiate(EventQuestManager::Template);
  sea.Add("PvpDeeds").Add<PvpDeeds>();
  sea.Add("Rankings").Add<RankingManagerOnline>();
}

void AddToScreen(Scene& sea, UiRect& hud) {
  QuestWindowV2::AddTo(sea);
  TrophyRoomPanelUI::AddTo(sea);
  LoginBonusPanelUI::AddTo(sea);
  WeeklyContractsWindow::AddTo(sea);
  RankingWindowV2::AddTo(sea);
  SeasonLeagueWindow::AddTo(sea);
  QuestTrackerUI::AddTo(hud);
  sea.Add("QuestCoordMarkers").Add<QuestCoordMarkers>();
}

}  // namespace

extern const Feature ProgressionFeature = {
    .addToProgram = AddToProgram, .addToShip = AddToShip, .addToSea = AddToSea, .addToScreen = AddToScreen};
