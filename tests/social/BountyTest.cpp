#include "Company.h"
#include "common/localization/HudUi.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/social/BountyManager.h"

TEST_F(Company, PaysTheBountyToWhoeverSinksTheWanted) {
  Program& can = Come(7, "Can");
  std::string announced;
  In(can, [&] {
    SocialNet::Now().Announced.SubscribeForever(
        [&](const std::string& text) { announced += HudUi::Unpack(text) + "\n"; });
  });
  const auto sink = [&](Program& killer, int32_t victim) {
    In(world.server(), [&] { Stats(victim).currentHp = 1; });
    Attack(killer, victim);
    EXPECT_TRUE(world.RunUntil([&] { return Stats(victim).isDead.Get(); }));
    In(world.server(), [&] { Stats(victim).ServerAdminRestoreFull(); });
    world.Run(6s);
  };
  const auto bounty = [&](int32_t account) { return Of<PlayerShipProfileOnline>(account).bounty.Get(); };
  sink(*ali, kVeli);
  sink(*ali, kVeli);
  EXPECT_EQ(bounty(kAli), 0);
  sink(*ali, 7);
  EXPECT_EQ(bounty(kAli), 20'000);
  sink(*ali, kVeli);
  EXPECT_EQ(bounty(kAli), 20'000) << "too easy to count";

  const int64_t before = Of<PlayerWalletOnline>(kVeli).gold;
  sink(*veli, kAli);
  EXPECT_EQ(Of<PlayerWalletOnline>(kVeli).gold - before, 20'000);
  EXPECT_EQ(bounty(kAli), 0);
  EXPECT_EQ(In(world.server(), [] { return PlayerSaveUtility::LoadInt(kAli, "BountyStreak"); }), 0)
      << "he begins anew";
  EXPECT_EQ(News(*veli), "BOUNTY_SET BOUNTY_CLAIMED BOUNTY_YOU_CLAIMED");
  EXPECT_EQ(announced,
            "ARANIYOR: Ali durdurulamıyor! Başındaki ödül 20.000 altın.\n"
            "Veli, aranan Ali oyuncusunu batırdı ve 20.000 altın ödülü aldı!\n");
  EXPECT_EQ(BountyManager::BountyFor(22), 400'000);
  EXPECT_EQ(BountyManager::BountyFor(INT32_MAX), 400'000);
}
