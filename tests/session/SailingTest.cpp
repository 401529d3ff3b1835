#include <gtest/gtest.h>

#include <array>

#include "common/maps/ShipMovement.h"
#include "engine/Input.h"
#include "game/combat/PlayerFreezeEffectOnline.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/events/PearlEventNetworkOnline.h"
#include "game/sea/ships/ShipLocalPrediction.h"
#include "render/Camera.h"
#include "support/CaptainWorld.h"

namespace {

// What a player sees of a ship, frame by frame.
struct Track {
  float sailed = 0, furthestJump = 0, furthestBack = 0;
  Vec2 last, course;  // the latest step that was long enough to tell
  bool isRunning = false;

  void Follow(Vec2 place) {
    const Vec2 step = std::exchange(isRunning, true) ? place - last : Vec2{};
    last = place;
    sailed += step.Length();
    furthestJump = std::max(furthestJump, step.Length());
    furthestBack = std::max(furthestBack, -Dot(step, course));
    if (step.Length() > 0.03f) course = step.Normalized();
  }
};

// All see all others from one distance.
class SeenAt : public InterestManagement {
 public:
  explicit SeenAt(Pace pace) : pace_(pace) {}
  bool MaySee(const NetworkIdentity&, Connection&) override { return true; }
  void FillObservers(const NetworkIdentity& object, std::vector<Observer>& observers) override {
    for (const auto& connection : Network::Current().connections())
      observers.push_back({connection.get(), connection.get() == object.owner() ? Pace::EveryTick : pace_});
  }

 private:
  Pace pace_;
};

// As a click does.
void Order(Program& captain, Vec2 way) {
  In(captain, [way] {
    const Object& own = Network::Current().localPlayer()->object();
    const Vec2 target = own.position().Flat() + way;
    own.Get<ShipLocalPrediction>()->HandleLocalMoveRequested(target);
    own.Get<ShipMovement>()->ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(target));
  });
}

}  // namespace

class Sailing : public testing::TestWithParam<Pace> {};

TEST_P(Sailing, LooksSmoothOnABadLine) {
  constexpr MemoryNetwork::Line kLine = {.delay = 0.15, .jitter = 0.03, .loss = 0.03};
  CaptainWorld world(CaptainWorld::NothingElse);
  Program &ali = world.Arrive(5), &veli = world.Arrive(6, "Veli");
  auto& ship = *world.ShipOf(5)->object().Get<ShipMovement>();
  const Vec2 start = ship.basePos;
  const auto shipBefore = [&ship](Program& captain) {
    return In(captain, [&] { return &Network::Current().Find(ship.netId())->object(); });
  };
  const Object &own = *shipBefore(ali), &seen = *shipBefore(veli);
  In(world.server(), [&] {
    Network::Current().SetInterest(&world.server().scene.Add("Interest").Add<SeenAt>(GetParam()));
    Network::Current().RebuildObservers(ship.identity());
  });

  world.network.line = kLine;
  for (int voyage = 0; voyage < 10; ++voyage) {
    SCOPED_TRACE(voyage);
    In(world.server(), [&] { ship.ForceSetPosition(start); });
    world.Run(2s);
    world.network.SetSeed(voyage);
    Track ownTrack, seenTrack;
    const auto sail = [&](int click, Vec2 way, int frames) {
      Order(ali, way);
      // One click of each voyage is lost twice.
      if (click == voyage % 3) world.network.line = {.delay = 5 * kLine.delay};
      for (int frame = 0; frame < frames; ++frame) {
        world.Run(std::chrono::duration<double>(world.frameStep));
        world.network.line = kLine;
        ownTrack.Follow(own.position().Flat());
        seenTrack.Follow(seen.position().Flat());
        // Under way it may have to wait for the server just then.
        if (click == 0 && frame == 2) {
          EXPECT_GT(ownTrack.sailed, 0.05f) << "the own ship answers a click at once";
        }
      }
    };
    sail(0, {20, 0}, 150);
    sail(1, {10, 10}, 120);
    sail(2, {0, 8}, 400);  // to its end
    for (const Track& track : {ownTrack, seenTrack}) {
      EXPECT_GT(track.sailed, 20);
      EXPECT_LT(track.furthestJump, 0.15f);
      EXPECT_LT(track.furthestBack, 0.02f) << "half a pixel";
      EXPECT_LT(Distance(track.last, ship.basePos), 0.3f);
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Pace, Sailing, testing::Values(Pace::EveryTick, Pace::Every4th, Pace::Every32nd));

TEST(Sailing, BackOverTheOwnWakeLooksEven) {
  CaptainWorld world;
  world.network.line = {.delay = 0.012};
  Program& ali = world.Arrive(5);
  world.Run(1s);
  const Object& own = In(ali, []() -> Object& { return Network::Current().localPlayer()->object(); });
  constexpr int kAtRest = 130, kUnderWay = 70;
  float way = 8;
  for (const int frames : {kAtRest, kAtRest, kAtRest, kAtRest, kUnderWay, kUnderWay, kUnderWay, kAtRest}) {
    Order(ali, {std::exchange(way, -way), 0});
    Track track;
    int still = 0;
    for (int frame = 0; frame < frames; ++frame) {
      const float before = track.sailed;
      world.Run(std::chrono::duration<double>(world.frameStep));
      track.Follow(own.position().Flat());
      still += frame > 2 && frame < kUnderWay && track.sailed < before + 0.01f;
    }
    EXPECT_LT(track.furthestJump, 0.15f);
    EXPECT_EQ(still, 0);
  }
}

TEST(Sailing, OfAFastShipUnderFireLooksEven) {
  CaptainWorld world;
  world.Arrive(5);
  // Each hears of it in other frames.
  const std::array<Program*, 3> onlookers = {&world.Arrive(6), &world.Arrive(7), &world.Arrive(8)};
  auto& ship = *world.ShipOf(5)->object().Get<ShipMovement>();
  In(world.server(), [&] {
    Network::Current().SetInterest(&world.server().scene.Add("Interest").Add<SeenAt>(Pace::Every4th));
    Network::Current().RebuildObservers(ship.identity());
    ship.speedMultiplier = 2.5f;
    ship.MoveToWorldServer(ship.basePos.Get() + Vec2{60, 0});
  });
  world.Run(2s);
  struct Sight {
    const Object* ship;
    Vec2 place;
    float step = 0;
    int corrections = 0;
  };
  std::vector<Sight> sights;
  for (Program* onlooker : onlookers) {
    const Object& seen =
        In(*onlooker, [&]() -> Object& { return Network::Current().Find(ship.netId())->object(); });
    sights.push_back({&seen, seen.position().Flat()});
  }
  for (int frame = 0; frame < 120; ++frame) {
    if (frame % 13 == 0)
      In(world.server(), [&] { ship.Sibling<PlayerStatsOnline>()->ServerTakeDamage(10, nullptr); });
    world.Run(std::chrono::duration<double>(world.frameStep));
    for (Sight& sight : sights) {
      const Vec2 before = std::exchange(sight.place, sight.ship->position().Flat());
      const float step = Distance(before, sight.place);
      sight.corrections += std::abs(step - std::exchange(sight.step, step)) > 0.01f;
    }
  }
  for (const Sight& sight : sights) {
    EXPECT_GT(sight.step, 0.1f);
    EXPECT_LT(sight.corrections, 6);
  }
}

TEST(Orders, TheOwnShipWaitsForASilentServer) {
  CaptainWorld world;
  Program& ali = world.Arrive(5);
  world.Run(1s);
  auto& own = *In(ali, [] { return Network::Current().localPlayer()->object().Get<ShipMovement>(); });
  In(ali, [&] {
    const Vec2 target = own.object().position().Flat() + Vec2{40, 0};
    own.object().Get<ShipLocalPrediction>()->HandleLocalMoveRequested(target);
    own.ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(target));
  });
  world.Run(1s);
  const auto lead = [&] { return own.object().position().x - own.basePos->x; };
  EXPECT_LT(lead(), 0.8f);
  world.network.line.delay = 4;  // nothing arrives before that
  world.Run(4s);
  EXPECT_LT(lead(), 2.5f);
  world.network.line.delay = 0;
  world.Run(2s);
  EXPECT_LT(std::abs(lead()), 0.5f);
  EXPECT_TRUE(own.IsMoving());
}

TEST(Orders, ALateTurnMovesTheOwnShipOverWithoutAJump) {
  CaptainWorld world(CaptainWorld::NothingElse);
  Program& ali = world.Arrive(5);
  const Object& own = In(ali, []() -> Object& { return Network::Current().localPlayer()->object(); });
  Order(ali, {40, 0});
  world.Run(2s);
  Order(ali, {0, 20});
  world.network.line.delay = 1;  // the server's ship sails on meanwhile
  Track track;
  for (int frame = 0; frame < 240; ++frame) {
    world.Run(std::chrono::duration<double>(world.frameStep));
    world.network.line.delay = 0;
    track.Follow(own.position().Flat());
  }
  EXPECT_LT(track.furthestJump, 0.2f);
  EXPECT_LT(Distance(track.last, world.ShipOf(5)->object().position().Flat()), 0.5f);
}

TEST(Orders, OfManyThatComeAtOnceTheLatestCounts) {
  CaptainWorld world(CaptainWorld::NothingElse);
  Program& ali = world.Arrive(5);
  const auto& ship = *world.ShipOf(5)->object().Get<ShipMovement>();
  const float start = ship.basePos->x;
  world.network.line.delay = 15;  // the first holds up all others
  for (int i = 0; i < 70; ++i) {
    Order(ali, {10, 0});
    world.Run(200ms);
    world.network.line.delay = 0;
  }
  Order(ali, {-10, 0});
  world.Run(4s);
  EXPECT_LT(ship.basePos->x, start);
}

TEST(Orders, AClickIsAnsweredWhenTheShipHearsOrders) {
  CaptainWorld world;
  Program& ali = world.Arrive(5);
  const auto click = [&] {
    In(ali, [] {
      Input::Current().mouse = Input::Current().screenSize * 0.5f;
      Input::Current().PressButton(0);
    });
    world.Run(200ms);
    In(ali, [] { Input::Current().ReleaseButton(0); });
    return In(ali, [&] { return ali.scene.FindByName("ClickMarker") != nullptr; });
  };
  auto& ice = *world.ShipOf(5)->object().Get<PlayerFreezeEffectOnline>();
  In(world.server(), [&] { ice.isFrozen = true; });
  world.Run(200ms);
  EXPECT_FALSE(click());
  In(world.server(), [&] { ice.isFrozen = false; });
  world.Run(200ms);
  EXPECT_TRUE(click());

  const auto marked = [&] {
    return In(ali, [&] { return ali.scene.FindByName("ClickMarker")->position().x; });
  };
  const float before = marked();
  In(ali, [] { Input::Current().fingers = {{.id = 1, .at = {100, 100}, .wentDown = true}}; });
  world.Run(400ms);  // no second one comes to zoom
  EXPECT_LT(marked(), before - 5) << "a finger serves as well";
}

TEST(Orders, AClickCountsOnceTheCaptainHasEndedTheRepair) {
  CaptainWorld world(CaptainWorld::NothingElse);
  Program& ali = world.Arrive(5);
  const Object& ship = world.ShipOf(5)->object();
  In(world.server(), [&] {
    ship.Get<PlayerStatsOnline>()->currentHp = 1;
    ship.Get<PlayerRepairOnline>()->ServerStartRepair();
  });
  world.network.line.delay = 0.2;
  world.Run(1s);
  In(ali, [] { Input::Current().PressKey("Q"); });
  world.Run(100ms);  // the server has not heard of it
  In(ali, [] {
    Input::Current().mouse = Input::Current().screenSize * 0.6f;
    Input::Current().PressButton(0);
  });
  world.Run(1s);
  EXPECT_TRUE(ship.Get<ShipMovement>()->IsMoving());
}

// A stranger's server may say anything.
TEST(Voyage, EndsWellWhateverTheServerSays) {
  CaptainWorld world(CaptainWorld::NothingElse);
  Program& ali = world.Arrive(5);
  In(ali, [] {
    Object& ship = Network::Current().localPlayer()->object();
    ship.SetPosition({1e30f, 0});
    ship.Get<ShipMovement>()->microCellsPerSecond = -1e6f;
  });
  In(world.server(), [&] {
    world.ShipOf(5)->object().Get<Combatant>()->ServerShowShot(
        Scene::Current().First<PearlEventNetworkOnline>()->identity(), "", 1, Combatant::Weapon::Broadside);
  });
  Order(ali, {5, 0});
  world.Run(1s);
  EXPECT_TRUE(In(ali, [] { return Network::Current().IsConnected(); }));
}
