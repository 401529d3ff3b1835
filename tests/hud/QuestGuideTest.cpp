// What the play screen tells a captain of quests and events.
#include "common/content/Catalogues.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/ShipMovement.h"
#include "game/hud/OwnShip.h"
#include "game/npc/Enemy.h"
#include "game/progression/PlayerBattleRankOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/QuestGuide.h"
#include "support/AtSea.h"
#include "ui/TestScreen.h"

namespace {

class Guide : public Screen {
 protected:
  Guide() { ComeToSea("Ali"); }

  // To an empty sea: the enemies come when time goes on.
  void Enter(MapGridLayout::MapId map) {
    OfOwnShip<ShipMovement>()->ServerPlaceOnMap(
        map.mapNumber, map.mapLayer,
        MapGridLayout::Instance()->GetMapBounds(map.mapNumber, map.mapLayer).Center());
    for (Enemy* enemy : scene.All<Enemy>()) enemy->object().Destroy();
  }
};

}  // namespace

TEST_F(Guide, LeadsFromMapToMapUntilTheTargetIsInSight) {
  const struct {
    int32_t level;
    MapGridLayout::MapId map;
    std::string target, way;
  } cases[] = {
      {1, {1, 1}, "Brine Hounds", ""},  // their maps are closed to him
      {2, {1, 1}, "Brine Hounds", "Harita 2/1: doğu kenarına yelken aç."},
      {3, {1, 1}, "Brine Hounds", "Harita 3/1: kuzey kenarına yelken aç."},
      {3, {2, 2}, "Bilge Rats", "Harita 1/2: batı kenarına yelken aç."},
      {3, {3, 1}, "Bilge Rats", "Harita 1/1: güney kenarına yelken aç."},
      {3, {1, 1}, "Bilge Rats", "Yakında yok: biraz dolaş."},
  };
  for (const auto& [level, map, target, way] : cases) {
    OfOwnShip<PlayerLevelOnline>()->currentLevel = level;
    Enter(map);
    const QuestGoal goal = {.goalType = QuestGoalType::KillNPC, .targetName = target};
    EXPECT_EQ(QuestGuide::Way(goal), way) << map.mapNumber << "/" << map.mapLayer;
  }
  Sail(30);
  EXPECT_EQ(QuestGuide::Way({.goalType = QuestGoalType::KillNPC, .targetName = "Red Korsar"}), "");
}

TEST_F(Guide, SaysThatNoKrakenIsHunted) {
  auto& ranks = *OfOwnShip<PlayerBattleRankOnline>();
  ranks.ToServer<&PlayerBattleRankOnline::CmdRequestKrakenBoard>();
  Sail(0.2);
  ASSERT_TRUE(ranks.krakenBoard);
  EXPECT_FALSE(ranks.krakenBoard->enabled);
  ranks.TargetKrakenBoard("{\"enabled\":tr");
  EXPECT_TRUE(ranks.krakenBoard) << "the last answer stays";
}
