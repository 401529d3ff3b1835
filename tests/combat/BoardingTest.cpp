#include "Fight.h"
#include "game/combat/PlayerBoardingOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/economy/PlayerWalletOnline.h"

namespace {

struct Boarders : Fight {
  Boarders() {
    In(world.server(), [&] {
      Content().pirates.Add({.pirateId = "cook", .boardingPower = 10});
      Content().pirates.Add({.pirateId = "brute", .boardingPower = 200});
      Of<PlayerWalletOnline>(kVeli).ServerAddGold(10'000);
    });
    Place(kVeli, 3, kMiddle + Vec2(3, 0));
    Man(kAli, 10, 1);
    Man(kVeli, 10, 0);
  }
  void Man(int32_t account, int32_t cooks, int32_t brutes) {
    In(world.server(), [&] {
      auto& aboard = Of<PlayerPirateInventoryOnline>(account).equippedPirates;
      aboard.Clear();
      if (cooks > 0) aboard.Set("cook", cooks);
      if (brutes > 0) aboard.Set("brute", brutes);
    });
  }
  int32_t Pirates(int32_t account) {
    int32_t all = 0;
    for (const auto& [id, count] : Of<PlayerPirateInventoryOnline>(account).equippedPirates) all += count;
    return all;
  }
  // What the boarder has gained.
  int64_t Board(int32_t hp) {
    In(world.server(), [&] { Stats(kVeli).currentHp = hp; });
    const int64_t before = Of<PlayerWalletOnline>(kAli).gold;
    const NetworkRef aim = NetworkRef::To(Stats(kVeli));
    In(*ali, [&] {
      auto* boarding = Network::Current().localPlayer()->object().Get<PlayerBoardingOnline>();
      boarding->ToServer<&PlayerBoardingOnline::CmdAttemptBoard>(aim);
    });
    world.Run(500ms);
    return Of<PlayerWalletOnline>(kAli).gold - before;
  }
};

}  // namespace

TEST_F(Boarders, TakeATenthOfTheGoldOnceAnHour) {
  In(world.server(), [&] { Of<PlayerStealthOnline>(kAli).ServerHide(3600); });
  EXPECT_EQ(Board(301), 0) << "not damaged enough";
  EXPECT_EQ(Pirates(kAli), 11);
  EXPECT_TRUE(PlayerStealthOnline::IsHidden(Ship(kAli)));
  EXPECT_EQ(Board(300), 1000);
  EXPECT_FALSE(PlayerStealthOnline::IsHidden(Ship(kAli))) << "whoever is boarded can answer";
  EXPECT_EQ(Of<PlayerWalletOnline>(kVeli).gold, 9000);
  EXPECT_EQ(Pirates(kAli), 6) << "100 against 300: a third of ten cooks, rounded up, and the brute";
  EXPECT_EQ(Pirates(kVeli), 0);
  EXPECT_EQ(Board(300), 0) << "it has been boarded";
}

TEST_F(Boarders, CannotBleedAStrongerCrewOneByOne) {
  Man(kVeli, 0, 20);
  for (int times = 0; times < 10; ++times) {
    Man(kAli, 1, 0);
    EXPECT_EQ(Board(300), 0);
  }
  EXPECT_EQ(Pirates(kVeli), 19);
  world.Run(15s);
  Board(300);
  EXPECT_EQ(Pirates(kVeli), 18);
}

TEST_F(Boarders, AllDieWhenTheyAreEquallyStrong) {
  Man(kVeli, 10, 1);
  EXPECT_EQ(Board(300), 0);
  EXPECT_EQ(Pirates(kAli), 0);
  EXPECT_EQ(Pirates(kVeli), 0);
}

TEST_F(Boarders, MeetCastles) {
  Fortify(kVeli, CastleStat::BoardingDefensePercent, 200);
  EXPECT_EQ(Board(300), 0) << "300 against three times 100";
  world.Run(15s);
  Man(kAli, 10, 1);
  Fortify(kAli, CastleStat::BoardingGoldPercent, 50);
  EXPECT_EQ(Board(300), 1500);
}
