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
#include "game/sea/plates/NameplateLayout.h"
#include "game/sea/plates/NameplateStyle.h"
#include "render/SpriteRenderer.h"

namespace {

void AddToProgram(Program& program) {
  RegisterEventQuests(program.scene);
}

// With its badge on the ship's plate.
template <class Rank>
void AddRank(Object& ship, std::string badge, NameplateLayout::Side side) {
  auto& rank = ship.Add<Rank>();
  NameplateLayout* plate = NameplateStyle::Of(ship);
  if (!plate) return;
  SpriteRenderer& picture = plate->AddBadge(std::move(badge), side);
  rank.rankChanged.Subscribe(picture, [&rank, &picture] {
    const std::string icon = rank.RankIcon();
    picture.sprite = icon.empty() ? nullptr : Sprites::Load(icon);
  });
}

void AddToShip(Object& ship) {
  ship.Add<PlayerQuestOnline>();
  ship.Add<PlayerLevelOnline>();
  ship.Add<PlayerLoginBonusOnline>();
  ship.Add<PlayerWeeklyContractsOnline>();
  ship.Add<PlayerRankingStatsOnline>();
  AddRank<PlayerRankOnline>(ship, "RankIcon", NameplateLayout::Side::BeforeName);
  AddRank<PlayerBattleRankOnline>(ship, "BPIcon", NameplateLayout::Side::AfterName);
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
