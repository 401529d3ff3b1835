// What the play screen tells a captain of quests and events.
#include "base/Format.h"
#include "common/content/Catalogues.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerDeckOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/economy/view/MarketWindowV2.h"
#include "game/economy/view/ShipPanelUI.h"
#include "game/npc/Enemy.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerTrophyOnline.h"
#include "game/progression/QuestGuide.h"
#include "game/progression/QuestText.h"
#include "game/progression/view/NextGoal.h"
#include "game/progression/view/QuestTrackerUI.h"
#include "game/progression/view/QuestWindowV2.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"
#include "ui/UiLabel.h"

namespace {

using testing::HasSubstr;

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
      {3, {3, 1}, "Sunflare", "Av Tılsımı seni oraya götürür."},
      {3, {0, 0}, "Bilge Rats", "Önce bu haritadan ayrıl."},
      {3, {1, 1}, "Bilge Rats", "Yakında yok: biraz dolaş."},
  };
  for (const auto& [level, map, target, way] : cases) {
    OfOwnShip<PlayerLevelOnline>()->currentLevel = level;
    Enter(map);
    const QuestGoal goal = {.goalType = QuestGoalType::KillNPC, .targetName = target};
    EXPECT_EQ(QuestGuide::Way(goal), way) << map.mapNumber << "/" << map.mapLayer;
  }
  const QuestGoal craft = {.goalType = QuestGoalType::ProgressEvent, .targetName = "workshop_craft"};
  EXPECT_EQ(QuestGuide::Way(craft), "Gemi → Atölye");
  Enter({3, 1});
  EXPECT_EQ(QuestGuide::Way(craft), "Harita 1/1: güney kenarına yelken aç.");
  Enter({1, 1});
  Sail(30);
  EXPECT_EQ(QuestGuide::Way({.goalType = QuestGoalType::KillNPC, .targetName = "Red Korsar"}), "");
}

TEST_F(Guide, LeadsToTheCrewThatBringsAnAdmiral) {
  OfOwnShip<PlayerLevelOnline>()->currentLevel = 4;
  const QuestDefinition& quest = *Content().quests.Find("lv3_quest6");
  EXPECT_THAT(
      QuestText::Description(quest),
      HasSubstr("Aynı haritada 40 Gallows Crew batınca gelir (Harita 3/1, 3/2, 4/1, 4/2). 90 dakikada "
                "bir de 4. haritaya çıkar"));
  Enter({2, 1});
  EXPECT_THAT(QuestGuide::Way(quest.goals[0]), HasSubstr("yelken aç"));
  Enter({3, 1});
  EXPECT_EQ(QuestGuide::Way(quest.goals[0]), "Burada Gallows Crew batır: amiral gelir.");
}

TEST_F(Guide, GoalsHaveColoursByWhatTheyAskFor) {
  const auto sink = [](std::string name) {
    return QuestGoal{.goalType = QuestGoalType::KillNPC, .targetName = std::move(name)};
  };
  const QuestGoal first = sink("Red Korsar"), other = sink("Bilge Rats"), again = sink("Red Korsar"),
                  any = {.goalType = QuestGoalType::ProgressEvent, .targetName = "sink_npc"};
  const auto marks = QuestGuide::MarksOf({&first, &any, &other, &again});
  ASSERT_EQ(marks.size(), 3u) << "any ship will do for the second";
  EXPECT_EQ(marks[0].color, marks[2].color);
  EXPECT_NE(marks[0].color, marks[1].color);
  EXPECT_EQ(QuestGuide::MarksOf({&other})[0].color, marks[1].color) << "also when the first is done";
}

// The bar is full and nothing happens: the captain must learn why, also when his hands are full.
TEST_F(Guide, OffersTheTrialWhileOtherQuestsFillTheList) {
  auto& quests = *OfOwnShip<PlayerQuestOnline>();
  auto& level = *OfOwnShip<PlayerLevelOnline>();
  level.ServerAddQuestXp(1);
  quests.activeQuests.Clear();
  quests.completedQuests.Set("lv1_quest1", true);
  for (const char* quest : {"lv1_quest2", "lv1_quest3"}) ASSERT_TRUE(quests.ServerTryAcceptQuest(quest));
  Sail(1);
  const auto isOffered = [this] {
    const auto lines = scene.First<QuestTrackerUI>()->object().GetAllBelow<UiLabel>();
    return std::ranges::any_of(
        lines, [](const UiLabel* line) { return line->text.starts_with("Seviye sınavın hazır."); });
  };
  EXPECT_FALSE(isOffered());
  level.ServerAddQuestXp(level.GetRequiredXpForCurrentLevel());
  Sail(1);
  EXPECT_TRUE(isOffered());
}

TEST_F(Guide, GivesUpAQuestWithOnePress) {
  auto& quests = *OfOwnShip<PlayerQuestOnline>();
  quests.activeQuests.Set("lv1_quest1", "2");
  scene.First<QuestWindowV2>()->OpenAt("lv1_quest1");
  Sail(1);
  PressButton("Abandon");
  EXPECT_FALSE(quests.IsQuestActive("lv1_quest1"));
}

TEST_F(Guide, LeadsToQuestsOfTheCaptainsOwnLevel) {
  OfOwnShip<PlayerLevelOnline>()->currentLevel = 8;  // older quests are open to him as well
  Sail(1);
  const auto lines = scene.First<QuestTrackerUI>()->object().GetAllBelow<UiLabel>();
  const auto hint = std::ranges::find_if(
      lines, [](const UiLabel* line) { return line->text.starts_with("Yeni görevler"); });
  ASSERT_NE(hint, lines.end());
  Click((*hint)->rect());
  Sail(1);
  const std::string quest = QuestText::Name(*Content().quests.Find("lv8_quest1"));
  EXPECT_EQ(OnScreen<UiRect>("Detail").object().FindBelow("Name")->Get<UiLabel>()->text, quest);
  const UiRect& list = OnScreen<UiRect>("Quests");
  EXPECT_TRUE(std::ranges::any_of(list.object().GetAllBelow<UiLabel>(), [&](const UiLabel* row) {
    return row->text == quest && list.ScreenArea().Contains(row->rect().ScreenArea().Center());
  })) << "its row is in sight";
}

TEST_F(Guide, StaysClosedUntilTheCaptainAsksForAQuestAgain) {
  auto& tracker = *scene.First<QuestTrackerUI>();
  Sail(1);
  const Object& list = *tracker.object().Find("QuestList");
  ASSERT_TRUE(list.IsActive());
  Click(*list.FindBelow("Close")->Get<UiRect>());
  Sail(1);
  EXPECT_FALSE(list.IsActive());
  tracker.ShowQuest("lv1_quest1");
  Sail(1);
  EXPECT_TRUE(list.IsActive());
}

TEST_F(Guide, TellsWhatComesNextAndHowFarItIs) {
  auto& stats = *OfOwnShip<PlayerStatsOnline>();
  auto& purse = *OfOwnShip<PlayerWalletOnline>();
  auto& decks = *OfOwnShip<PlayerDeckOnline>();
  stats.eliteLevel = 2;
  stats.elitePoint = 200'000;  // half of the way from 100,000 to 300,000
  purse.gold = 199'999;
  EXPECT_EQ(NextGoal::Ship()->Text(), "Sonraki gemi: Mercan Denizatı  ·  %50");
  EXPECT_EQ(NextGoal::Deck()->Text(), "Sonraki güverte: 199.999 / 200.000 Altın");

  auto& cannons = *OfOwnShip<PlayerCannonInventoryOnline>();
  const int32_t places = cannons.MostEquipped();
  cannons.equippedCannons.Clear();
  cannons.equippedCannons.Set("cannon_30", places - 1);
  EXPECT_EQ(NextGoal::Closest()->Text(), Format("Top yuvaları: {0} / {1}", places - 1, places));
  const auto follow = [this] {
    Sail(1);
    const auto lines = scene.First<QuestTrackerUI>()->object().GetAllBelow<UiLabel>();
    const auto line = std::ranges::find_if(
        lines, [](const UiLabel* each) { return each->text.starts_with("Top yuvaları"); });
    Click((*line)->rect());
    Sail(1);
  };
  cannons.depotCannons.Clear();
  follow();
  EXPECT_TRUE(scene.First<MarketWindowV2>()->IsOpen());
  follow();
  EXPECT_TRUE(scene.First<MarketWindowV2>()->IsOpen()) << "who is there already wants to see the cannons";
  scene.First<MarketWindowV2>()->Close();
  cannons.depotCannons.Set("cannon_30", 1);  // the line still reads the same
  follow();
  EXPECT_THAT(scene.Describe(), HasSubstr("En güçlüleri tak"));
  scene.First<ShipPanelUI>()->Close();
  cannons.equippedCannons.Set("cannon_30", places);
  EXPECT_EQ(NextGoal::Closest()->Text(), NextGoal::Deck()->Text());
  Sail(1);
  EXPECT_THAT(scene.Describe(), HasSubstr("Sonraki güverte: 199.999 / 200.000 Altın"));

  // Half of the level for the one, a single hit for the other.
  auto& trophies = *OfOwnShip<PlayerTrophyOnline>();
  trophies.trophyProgress.Set("t_tower_crown", "0,0,5");
  trophies.trophyProgress.Set("t_renegade_colours", "1,0,0");
  EXPECT_EQ(NextGoal::Trophy()->what, "Sonraki kupa: Asi Bayrağı");

  decks.ownedDeckCount = PlayerDeckOnline::MaxDeckCount;
  decks.purchasedGoldDeckCount = PlayerDeckOnline::MaxDeckCount;
  EXPECT_THAT(NextGoal::Deck()->Text(), HasSubstr("İnci")) << "elite ones follow";
  decks.ownedDeckCount = 0;
  decks.eliteDeckCount = PlayerDeckOnline::MaxDeckCount;
  stats.eliteLevel = PlayerStatsOnline::MaxEliteLevel;
  EXPECT_FALSE(NextGoal::Deck());
  EXPECT_FALSE(NextGoal::Ship());
}
