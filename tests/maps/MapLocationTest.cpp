#include "common/maps/MapLocationOnline.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/maps/MapContents.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapInterestManagement.h"
#include "common/maps/OnlineSeaMap.h"
#include "game/combat/PlayerStatsOnline.h"
#include "support/World.h"

namespace {

void PrepareShips(Program& program) {
  program.scene.RegisterTemplate("Ship", [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<PlayerStatsOnline>();
    object.Add<MapLocationOnline>();
  });
  program.scene.RegisterTemplate("Admiral", [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<MapLocationOnline>().isSeenAcrossHuntMap = true;
  });
  program.scene.RegisterScene("Sea", [](Scene& scene) {
    scene.Add("Interest").Add<MapInterestManagement>();
    for (const int32_t layer : {1, 2}) {
      scene.Build("Map", [layer](Object& map) {
        map.Add<OnlineSeaMap>().mapNumber = 5;
        map.Get<OnlineSeaMap>()->mapLayer = layer;
      });
    }
    scene.Add("Grid").Add<MapGridLayout>();
  });
  Object& manager = program.scene.Add("Network");
  program.scene.KeepAcrossScenes(manager);
  auto& network = manager.Add<NetworkManager>();
  network.onlineScene = "Sea";
  network.playerTemplate = "Ship";
}

class MapLocation : public testing::Test {
 protected:
  MapLocation() {
    EXPECT_TRUE(world.RunUntil([this] { return NetIdOf(ali) && NetIdOf(veli); }));
  }
  static uint32_t NetIdOf(Program& client) {
    return In(client, [] {
      const NetworkIdentity* ship = Network::Current().localPlayer();
      return ship ? ship->netId() : 0;
    });
  }
  bool Sees(Program& client, uint32_t netId) {
    return In(client, [&] { return Network::Current().Find(netId) != nullptr; });
  }
  MapLocationOnline& OnServer(uint32_t netId) {
    return *In(world.server(),
               [&] { return Network::Current().Find(netId)->object().Get<MapLocationOnline>(); });
  }
  uint32_t SpawnAdmiral() {
    return In(world.server(), [&] {
      Object& object = world.server().scene.Instantiate("Admiral");
      Network::Current().Spawn(object);
      return object.Get<NetworkIdentity>()->netId();
    });
  }
  void Place(uint32_t netId, int32_t number, int32_t layer, Vec2 place) {
    In(world.server(), [&] {
      OnServer(netId).object().SetPosition(place);
      OnServer(netId).ServerSetMap(number, layer);
    });
    world.Run(1s);
  }

  World world{PrepareShips};
  Program &ali = world.AddClient("ali"), &veli = world.AddClient("veli");
};

TEST_F(MapLocation, CaptainsSeeWhatIsNearOnTheirMap) {
  const uint32_t alisShip = NetIdOf(ali), velisShip = NetIdOf(veli);
  Place(alisShip, 5, 1, {100, 100});
  const struct {
    int32_t number, layer;
    Vec2 place;
    bool sees;
  } cases[] = {{5, 1, {160, 100}, true},
               {5, 1, {160.01f, 100}, false},
               {5, 2, {100, 100}, false},
               {4, 1, {100, 100}, false},
               {5, 1, {100, 100}, true}};
  for (const auto& test : cases) {
    Place(velisShip, test.number, test.layer, test.place);
    EXPECT_EQ(Sees(ali, velisShip), test.sees) << test.number << "/" << test.layer << " " << test.place.x;
    EXPECT_EQ(Sees(veli, alisShip), test.sees);
    EXPECT_TRUE(Sees(veli, velisShip));
  }
}

TEST_F(MapLocation, AdmiralsOfTheHuntAreSeenFromAfar) {
  const uint32_t admiral = SpawnAdmiral();
  Place(NetIdOf(ali), 0, 0, {0, 0});
  Place(admiral, 0, 0, {120, 0});
  EXPECT_TRUE(Sees(ali, admiral));
  Place(NetIdOf(ali), 3, 1, {0, 0});
  Place(admiral, 3, 1, {120, 0});
  EXPECT_FALSE(Sees(ali, admiral));
}

TEST_F(MapLocation, WhatIsOnTheMapLeftBehindIsHiddenAtOnce) {
  const uint32_t admiral = SpawnAdmiral();
  Place(admiral, 5, 1, {262, 300});
  Place(NetIdOf(ali), 5, 1, {260, 300});
  world.server().scene.First<MapInterestManagement>()->rebuildInterval = 100;
  world.Run(1s);
  In(world.server(), [&] { OnServer(NetIdOf(ali)).ServerSetMap(5, 2); });
  const auto isShown = [&] {
    return In(ali, [&] { return Network::Current().Find(admiral)->object().IsActive(); });
  };
  EXPECT_TRUE(isShown());
  world.Run(200ms);
  ASSERT_TRUE(Sees(ali, admiral)) << "the server has not called it back yet";
  EXPECT_FALSE(isShown());
}

TEST_F(MapLocation, TakesTheNearestMapThatThereIs) {
  const uint32_t ship = NetIdOf(ali);
  const struct {
    int32_t number, layer;
    const char* code;
  } cases[] = {{15, 1, "12/1"}, {22, 0, "22/1"}, {22, 5000, "22/999"}, {5, 7, "5/2"}, {-3, -1, "0/0"}};
  for (const auto& test : cases) {
    In(world.server(), [&] { OnServer(ship).ServerSetMap(test.number, test.layer); });
    EXPECT_EQ(OnServer(ship).MapCode(), test.code);
  }
}

TEST_F(MapLocation, WhatIsNearSurvivesWhatIsDoneToIt) {
  In(world.server(), [&] {
    const Vec2 place = {40, 40};
    std::vector<MapLocationOnline*> things;
    for (const float away : {0.0f, 3.0f, 5.0f, 9.0f}) {
      Object& thing = Scene::Current().Instantiate("Admiral", place + Vec2{away, 0});
      things.push_back(thing.Get<MapLocationOnline>());
      things.back()->mapNumber = 7;
      things.back()->mapLayer = 1;
      Network::Current().Spawn(thing);
    }
    things[1]->ServerSetMap(8, 1);
    EXPECT_THAT(MapContents::Near<MapLocationOnline>(*things[0], 6), testing::ElementsAre(things[2]));
    int found = 0;
    for (MapLocationOnline* thing : MapContents::Near(7, 1, place, 100)) {
      thing->object().Destroy();
      ++found;
    }
    EXPECT_EQ(found, 3);
    EXPECT_TRUE(MapContents::Near(7, 1, place, 100).empty());
  });
}

TEST_F(MapLocation, TheServerKnowsThePlayersOfAMap) {
  const uint32_t ship = NetIdOf(ali);
  const auto players = [&](int32_t number) {
    return In(world.server(), [&] { return MapContents::GetPlayersOnMap(number, 1).size(); });
  };
  Place(ship, 5, 1, {});
  Place(ship, 6, 1, {});
  EXPECT_EQ(players(5), 0u);
  EXPECT_EQ(players(6), 1u);
  In(world.server(), [&] {
    MapLocationOnline& captain = OnServer(ship);
    const Vec2 place = captain.object().position().Flat();
    const auto near = [&](int32_t number) { return MapContents::CaptainsNear(number, 1, place, 5).size(); };
    EXPECT_EQ(near(6), 1u);
    EXPECT_EQ(MapContents::CaptainsNear(6, 1, place + Vec2{6, 0}, 5).size(), 0u);
    captain.ServerSetMap(7, 1);
    EXPECT_EQ(near(6), 0u) << "in the same frame";
    EXPECT_EQ(near(7), 1u);
    captain.ServerSetMap(6, 1);
  });
  world.Drop(ali);
  world.Run(2s);
  EXPECT_EQ(players(6), 0u);
}

TEST_F(MapLocation, TheOwnerHearsOfANewMap) {
  std::string heard;
  In(ali, [&] {
    MapLocationOnline::LocalMapChanged().SubscribeForever(
        [&](MapLocationOnline& own) { heard += own.MapCode() + ";"; });
  });
  Place(NetIdOf(veli), 4, 1, {});
  Place(NetIdOf(ali), 4, 2, {});
  EXPECT_EQ(heard, "4/2;4/2;") << "once for the number and once for the layer";
}

}  // namespace
