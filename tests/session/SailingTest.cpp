#include <gtest/gtest.h>

#include "Captains.h"
#include "game/maps/ShipMovement.h"
#include "game/sea/ShipSmoothing.h"

namespace {

constexpr Vec2 kCourse = {1, 0};

// What a player sees of a ship, frame by frame.
struct Track {
  float sailed = 0, furthestJump = 0, furthestBack = 0;
  Vec2 last;
  bool isRunning = false;

  void Follow(Vec2 place) {
    if (std::exchange(isRunning, true)) {
      const float step = Dot(place - last, kCourse);
      sailed += step;
      furthestJump = std::max(furthestJump, Distance(place, last));
      furthestBack = std::max(furthestBack, -step);
    }
    last = place;
  }
};

}  // namespace

TEST(Sailing, LooksSmoothOnABadLine) {
  CaptainWorld world;
  world.network.line = {.delay = 0.15, .jitter = 0.03, .loss = 0.03};
  Program& ali = world.SignIn(5);
  Program& veli = world.SignIn(6, "Veli");
  ASSERT_TRUE(world.RunUntil([&] { return world.PurseOf(5) && world.PurseOf(6); }));
  world.Run(2s);
  Object& own = In(ali, []() -> Object& { return Network::Current().localPlayer()->object(); });
  const uint32_t netId = own.Get<ShipMovement>()->netId();
  NetworkIdentity* seen = In(veli, [netId] { return Network::Current().Find(netId); });
  ASSERT_TRUE(seen) << "they lie in the same harbour";

  In(ali, [&] {
    const Vec2 target = own.position().Flat() + kCourse * 30;
    own.Get<ShipSmoothing>()->SetOffTowards(target);
    own.Get<ShipMovement>()->ToServer<&ShipMovement::CmdMoveToWorld>(Vec3(target));
  });
  Track ownTrack, seenTrack;
  ownTrack.Follow(own.position().Flat());
  for (int frame = 0; frame < 300; ++frame) {
    world.Run(std::chrono::duration<double>(world.frameStep));
    ownTrack.Follow(own.position().Flat());
    seenTrack.Follow(seen->object().position().Flat());
    EXPECT_TRUE(frame != 2 || ownTrack.sailed > 0.05f) << "the own ship answers a click at once";
  }
  EXPECT_GT(ownTrack.sailed, 10);
  EXPECT_GT(seenTrack.sailed, 10);
  for (const Track& track : {ownTrack, seenTrack}) {
    EXPECT_LT(track.furthestJump, 0.5f);
    EXPECT_LT(track.furthestBack, 0.02f) << "half a pixel, while the ship turns";
  }
}
