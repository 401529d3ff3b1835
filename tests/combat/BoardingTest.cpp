#include <gmock/gmock.h>

#include "Fight.h"
#include "common/maps/HarborZone.h"
#include "common/maps/OwnShip.h"
#include "common/windows/LogbookPanelUI.h"
#include "game/combat/PlayerBoardingOnline.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/economy/PlayerWalletOnline.h"

namespace {

using testing::HasSubstr;

struct Boarders : Fight {
  Boarders() {
    for (Program* program : {&world.server(), ali}) {
      In(*program, [] {
        Content().pirates.Add({.pirateId = "cook", .boardingPower = 10});
        Content().pirates.Add({.pirateId = "brute", .boardingPower = 200});
      });
    }
    In(world.server(), [&] { Of<PlayerWalletOnline>(kVeli).ServerAddGold(10'000); });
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
  static std::string LastRead(Program& captain) {
    return In(captain, [] {
      return Scene::Current().First<LogbookPanelUI>()->GetEntriesNewestFirst().front().message;
    });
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
  EXPECT_THAT(LastRead(*veli), HasSubstr("Kaybettiğin altın: 1.000"));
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

TEST_F(Boarders, ReadWhatIsMissing) {
  const auto answer = [&] {
    In(*ali, [] { OfOwnShip<PlayerTargeting>()->Board(); });
    const std::string log = LastRead(*ali);
    return log.substr(0, log.find("  ×"));  // how often he has read it
  };
  const Vec2 harbour = In(world.server(), [] { return *HarborZone::TryGetPoint(); });
  const struct {
    int32_t map;
    Vec2 place;
    float away;
    int32_t hp;
    const char* answer;
  } cases[] = {
      {3, kMiddle, 3, 301, "Bu gemi henüz ele geçirilemez: canı en fazla %30 olmalı."},
      {3, kMiddle, 8, 300, "Bu gemi çok uzakta: ele geçirmek için tam üstüne sür."},
      {3, kMiddle, 20, 300, "Yakınında ele geçirebileceğin bir gemi yok."},
      {2, {66, 60}, 3, 300, "Bu gemi bu haritada ele geçirilemez."},
      {1, harbour, 3, 300, "Limanda gemi ele geçirilemez. Önce denize açıl."},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.answer);
    In(world.server(), [&] { Stats(kVeli).currentHp = each.hp; });
    Place(kAli, each.map, each.place);
    Place(kVeli, each.map, each.place + Vec2(each.away, 0));
    world.Run(1s);
    EXPECT_EQ(answer(), each.answer);
    In(world.server(), [&] { Of<PlayerStealthOnline>(kVeli).ServerHide(2); });
    world.Run(1s);
    EXPECT_EQ(answer(), "Yakınında ele geçirebileceğin bir gemi yok.") << "nothing gives the hidden away";
    In(world.server(), [&] { Of<PlayerStealthOnline>(kVeli).ServerBreakInvisible(); });
  }
}
