#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/content/Catalogue.h"
#include "common/maps/MapCharts.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "common/windows/LogbookPanelUI.h"
#include "engine/Scene.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/travel/MapTransitionOnline.h"
#include "support/CaptainWorld.h"

namespace {

struct Edge : CaptainWorld {
  Edge() : CaptainWorld(NothingElse) {}
  Program& ali = Arrive(5);

  Object& Ship() { return ShipOf(5)->object(); }
  // The own client shows its button.
  bool IsOffered() {
    return In(ali, [] {
      return Network::Current().localPlayer()->object().Get<MapTransitionOnline>()->CurrentOffer().isShown;
    });
  }
  // From that place on that map, with the button of the own client.
  std::string Cross(int32_t number, int32_t layer, Vec2 place) {
    In(server(), [&] { Ship().Get<ShipMovement>()->ServerPlaceOnMap(number, layer, place); });
    Run(1500ms);
    In(ali, [] {
      Network::Current()
          .localPlayer()
          ->object()
          .Get<MapTransitionOnline>()
          ->ToServer<&MapTransitionOnline::CmdChangeMap>();
    });
    Run(200ms);
    return Ship().Get<MapLocationOnline>()->MapCode();
  }
  // What he reads there on map 1/1 when he asks for a way out.
  std::string AnswerAt(Vec2 place) {
    In(server(), [&] { Ship().Get<ShipMovement>()->ServerPlaceOnMap(1, 1, place); });
    Run(1500ms);
    return In(ali, [] {
      OfOwnShip<MapTransitionOnline>()->ClientTellWhyNot();
      return Scene::Current().First<LogbookPanelUI>()->GetEntriesNewestFirst().front().message;
    });
  }
};

}  // namespace

TEST(MapTransition, LeadsToTheFacingEdge) {
  Edge world;
  EXPECT_EQ(world.Cross(1, 1, {131.5f, 33}), "1/2");
  EXPECT_LT(Distance(world.Ship().position().Flat(), {134, 33}), 0.5f);
  EXPECT_EQ(world.Cross(1, 1, {60, 33}), "1/1") << "not from the open sea";
  EXPECT_EQ(world.Cross(1, 1, {0.5f, 33}), "1/1") << "the rim of the world";
  EXPECT_FALSE(world.IsOffered());
  EXPECT_EQ(world.Cross(1, 1, {0.5f, 131.5f}), "3/1") << "a corner with one way out";
}

TEST(MapTransition, IsExplainedByTheNearestWayOut) {
  Edge world;
  EXPECT_EQ(world.AnswerAt({129, 33}), "Harita 1/2: doğu kenarına yelken aç.");
  EXPECT_EQ(world.AnswerAt({122, 129}), "Harita 3/1: kuzey kenarına yelken aç.");
  EXPECT_EQ(world.AnswerAt({66, 66}), "Buradan geçilmez: başka haritaya açılan bir kenara yelken aç.");
}

TEST(MapTransition, IsNotForSunkShips) {
  Edge world;
  In(world.server(), [&] { world.Ship().Get<PlayerStatsOnline>()->isDead = true; });
  EXPECT_EQ(world.Cross(1, 1, {131.5f, 33}), "1/1");
  EXPECT_FALSE(world.IsOffered());
}

TEST(MapTransition, IsOpenWhileTheCrewRepairs) {
  Edge world;
  In(world.server(), [&] {
    world.Ship().Get<PlayerStatsOnline>()->currentHp = 1;
    world.Ship().Get<PlayerRepairOnline>()->ServerStartRepair();
  });
  EXPECT_EQ(world.Cross(1, 1, {131.5f, 33}), "1/2");
  EXPECT_TRUE(world.Ship().Get<PlayerRepairOnline>()->isRepairing) << "it goes on there";
  world.Run(1s);
  EXPECT_EQ(world.Cross(1, 2, {132.5f, 33}), "1/1");
}

TEST(MapTransition, IsNoWayOutOfAFight) {
  Edge world;
  const auto hit = [&] {
    In(world.server(),
       [&] { world.Ship().Get<PlayerStatsOnline>()->lastDamageTime = Clock::Current().NetworkTime(); });
  };
  hit();
  EXPECT_EQ(world.Cross(1, 1, {131.5f, 33}), "1/2") << "both are peaceful";
  hit();
  EXPECT_EQ(world.Cross(3, 1, {66, 132.5f}), "3/1");
  world.Run(10s);
  EXPECT_EQ(world.Cross(3, 1, {66, 132.5f}), "1/1");
}

TEST(MapTransition, AsksForTheLevel) {
  Edge world;
  for (Program* program : {&world.server(), &world.ali})
    In(*program, [] { ContentOf<Catalogue<MapLevelEntry>>().Add({.mapNumber = 3, .requiredLevel = 3}); });
  EXPECT_EQ(world.Cross(1, 1, {66, 131.5f}), "1/1");
  EXPECT_THAT(world.AnswerAt({122, 129}), testing::EndsWith("3/1: seviye 3 gerekli"));
}
