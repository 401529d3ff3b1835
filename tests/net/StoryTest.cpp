#include <gtest/gtest.h>

#include "Boat.h"
#include "support/World.h"

namespace {

Boat* OwnBoat(Program& client) {
  return In(client, [] {
    NetworkIdentity* player = Network::Current().localPlayer();
    return player ? player->object().Get<Boat>() : nullptr;
  });
}

// The boat of another player, as this program sees it.
Boat* SeenBoat(Program& program, uint32_t netId) {
  return In(program, [netId] {
    NetworkIdentity* identity = Network::Current().Find(netId);
    return identity ? identity->object().Get<Boat>() : nullptr;
  });
}

// Two captains meet, one sails and fires, the other sees it; then the first is gone.
void TellStory(MemoryNetwork::Line line) {
  World world(PrepareBoats);
  world.network.line = line;
  Program& ali = world.AddClient("ali");
  Program& veli = world.AddClient("veli");
  ASSERT_TRUE(world.RunUntil([&] { return OwnBoat(ali) && OwnBoat(veli); }));
  const uint32_t alisBoat = OwnBoat(ali)->netId();
  ASSERT_TRUE(world.RunUntil([&] { return SeenBoat(veli, alisBoat) != nullptr; }));

  In(ali, [&] { OwnBoat(ali)->ToServer<&Boat::CmdSail>(Vec2{6, 0}, 2.0f); });
  world.Run(2s);
  const float onTheWay = SeenBoat(veli, alisBoat)->place->x;
  EXPECT_GT(onTheWay, 1);
  EXPECT_LT(onTheWay, 4.1f);
  world.Run(3s);
  EXPECT_EQ(*SeenBoat(veli, alisBoat)->place.operator->(), Vec2(6, 0));

  In(ali, [&] {
    OwnBoat(ali)->ToServer<&Boat::CmdFire>();
    OwnBoat(ali)->ToServer<&Boat::CmdSail>(Vec2{0, 0}, 99.0f);
  });
  world.Run(2s);
  EXPECT_EQ(SeenBoat(veli, alisBoat)->diary, "bang1;0->1;")
      << "calls arrive before the state of the same tick";
  EXPECT_EQ(OwnBoat(ali)->diary, "bang1;too fast;0->1;");
  EXPECT_NEAR(In(veli, [&] { return veli.clock.NetworkTime(); }),
              In(world.server(), [&] { return world.server().clock.NetworkTime(); }),
              line.delay == 0 ? 0.03 : 0.3);

  world.Drop(ali);
  world.Run(2s);
  EXPECT_EQ(SeenBoat(veli, alisBoat), nullptr);
  EXPECT_EQ(SeenBoat(world.server(), alisBoat), nullptr);
  EXPECT_NE(OwnBoat(veli), nullptr);
}

}  // namespace

TEST(Story, OnAGoodLine) {
  TellStory({});
}
TEST(Story, OnABadLine) {
  TellStory({.delay = 0.15, .jitter = 0.03, .loss = 0.05});
}

// A program that stays open meets the next server, whose clock begins anew.
TEST(Story, GoesOnAfterARestartOfTheServer) {
  World world(PrepareBoats);
  Program& ali = world.AddClient("ali");
  for (const auto upFor : {600s, 5s}) {
    ASSERT_TRUE(world.RunUntil([&] { return OwnBoat(ali); }));
    world.Run(upFor);
    world.StopServer();
    ASSERT_TRUE(world.RunUntil([&] { return In(ali, [] { return !Network::Current().IsClient(); }); }));
    world.StartServer();
    In(ali, [&] { Network::Current().StartClient(world.network.Connect()); });
    ASSERT_TRUE(world.RunUntil([&] { return OwnBoat(ali); }));
    for (int second = 0; second < 3; ++second) {
      EXPECT_NEAR(ali.clock.NetworkTime(), world.server().clock.NetworkTime(), 0.1) << second;
      world.Run(1s);
    }
  }
}

// Its first frames are long ones.
TEST(Story, KnowsItsLineAsSoonAsTheGameIsLoaded) {
  World world(PrepareBoats);
  world.network.line = {.delay = 0.02};
  Program& ali = world.AddClient("ali");
  ASSERT_TRUE(world.RunUntil([&] { return In(ali, [] { return Network::Current().IsConnected(); }); }));
  const double frameStep = std::exchange(world.frameStep, 0.9);
  world.Run(1800ms);
  world.frameStep = frameStep;
  world.Run(500ms);
  EXPECT_LT(In(ali, [] { return Network::Current().roundTripTime(); }), 0.1);
  EXPECT_NEAR(ali.clock.NetworkTime(), world.server().clock.NetworkTime(), 0.05);
}

TEST(Story, KnowsTheServersTimeAlsoWhenOneOfThemWasHeldUp) {
  World world(PrepareBoats);
  Program& ali = world.AddClient("ali");
  world.Run(3s);
  for (const Program* program : {&ali, &world.server()}) {
    world.heldUp = program;
    world.Run(10s);
    world.heldUp = nullptr;
    for (int frame = 0; frame < 30; ++frame) {
      world.Run(100ms);
      ASSERT_NEAR(ali.clock.NetworkTime(), world.server().clock.NetworkTime(), 0.1);
    }
  }
}

TEST(Story, ClientsHaveTheServersWallClock) {
  World world(PrepareBoats);
  Program& ali = world.AddProgram("ali");
  const UtcTime own = ali.clock.UtcNow() - 2h;
  ali.clock.SetUtc(own);
  In(ali, [&] { Network::Current().StartClient(world.network.Connect()); });
  const auto ahead = [&] {
    return std::chrono::duration<double>(ali.clock.UtcNow() - world.server().clock.UtcNow()).count();
  };
  world.Run(1s);
  EXPECT_NEAR(ahead(), 0, 0.05);
  ali.clock.SetUtc(own + 48h);
  for (const auto jump : {72h, -8760h}) {
    world.server().clock.SetUtc(world.server().clock.UtcNow() + jump);
    world.Run(1200ms);
    EXPECT_NEAR(ahead(), 0, 0.05);
  }
  In(ali, [] { Network::Current().Stop(); });
  EXPECT_EQ(std::chrono::round<std::chrono::hours>(ali.clock.UtcNow() - own), 48h) << "his own again";
}

TEST(Story, OnAHost) {
  World world(PrepareBoats);
  Program& host = world.AddProgram("host");
  MemoryNetwork lan;
  In(host, [&] { Network::Current().StartHost(lan.Listen()); });
  world.Run(100ms);
  Boat* boat = OwnBoat(host);
  ASSERT_TRUE(boat);
  EXPECT_TRUE(boat->IsServer() && boat->IsClient() && boat->IsOwner());
  In(host, [&] {
    boat->ToServer<&Boat::CmdFire>();
    EXPECT_EQ(boat->shots, 0) << "the login gate holds a host's commands too";
    Network::Current().hostConnection()->OpenLoginGate();
  });
  world.Run(100ms);
  EXPECT_EQ(boat->diary, "bang1;0->1;");
}

TEST(Story, AHostsGuestsHearWhatHeHears) {
  World world(PrepareBoats);
  Program &host = world.AddProgram("host"), &guest = world.AddProgram("guest");
  MemoryNetwork lan;
  In(host, [&] { Network::Current().StartHost(lan.Listen()); });
  In(guest, [&] { Network::Current().StartClient(lan.Connect()); });
  world.Run(1s);
  In(host, [&] { OwnBoat(host)->ToObservers<&Boat::TargetNotice>(std::string("a storm is coming")); });
  world.Run(1s);
  for (Program* each : {&host, &guest}) {
    In(*each, [] {
      const auto boats = Scene::Current().All<Boat>();
      EXPECT_EQ(std::ranges::count(boats, "a storm is coming;", &Boat::diary), 1);
    });
  }
}
