#include "events/EventDay.h"
#include "game/events/EventNpcManager.h"
#include "game/progression/PlayerTrophyOnline.h"

TEST_F(EventDay, SixtySunflaresBringAmatsu) {
  Place(kAli, 0, 0, {-50, 0});
  Place(kVeli, 0, 0, {50, 0});
  // What Veli reads of it, on a client of his own.
  const auto left = [&] {
    world.Run(2s);
    return In(*veli, [] { return *EventNpcManager::Instance()->shown.Find("0/0"); });
  };
  Sink("Sunflare", 59, kAli);
  EXPECT_EQ(left(), 1);
  Sink("Sunflare", 10, kAli);
  EXPECT_EQ(left(), 0);
  ASSERT_EQ(Afloat("Amatsu").size(), 1u) << "no other comes while he is there";
  NpcIdentityOnline& amatsu = *Afloat("Amatsu")[0];
  In(*veli, [&] {
    const NetworkIdentity* seen = Network::Current().Find(amatsu.netId());
    ASSERT_TRUE(seen) << "from the other end of the map";
    EXPECT_TRUE(seen->object().Get<NpcIdentityOnline>()->isEventNpc);
  });

  for (int hit = 0; hit < 1000; ++hit) Hit(amatsu, 1, kAli);
  for (NpcIdentityOnline* ship : Afloat("Sunflare")) {
    for (int hit = 0; hit < 1000; ++hit) Hit(*ship, 1, kAli);
  }
  EXPECT_TRUE(Of<PlayerTrophyOnline>(kAli).IsTrophyUnlocked("t_admiral_epaulette"));
  Hit(amatsu, amatsu.currentHp, kVeli);
  EXPECT_EQ(left(), 60);
  // Staff take the next one away: the hunt goes on.
  Sink("Sunflare", 60, kAli);
  In(world.server(), [&] { Afloat("Amatsu")[0]->object().Destroy(); });
  EXPECT_EQ(left(), 60);
}
