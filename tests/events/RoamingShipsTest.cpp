/*
 * Moves the shared clock to chosen moments and compares the world before and after each jump, so
 * the order of the jumps matters. One test follows the Freedom ships through a change at 14:00,
 * with the pay and the news that go with it. Another leads the clock astray first, and the last
 * asks a captain's program how long the pearl hours still run.
 */
#include "base/Format.h"
#include "events/EventDay.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/events/PearlEventNetworkOnline.h"
#include "game/progression/PlayerLevelOnline.h"

using testing::HasSubstr;
using testing::Not;

TEST_F(EventDay, StrongShipsRoamFromMapToMap) {
  const auto ships = [this] { return Afloat("Freedom"); };
  const auto maps = [&] {
    std::set<std::string> codes;
    for (const auto* ship : ships()) codes.insert(ship->object().Get<MapLocationOnline>()->MapCode());
    return codes;
  };
  EXPECT_EQ(maps().size(), 3u) << "they are there when the server has started";
  // Half of maxHp goes, so the gold looked for later is owed for hurting the ship, not for sinking
  // it.
  Hit(*ships()[0], ships()[0]->maxHp / 2, kAli);
  const int64_t before = Of<PlayerWalletOnline>(kAli).gold;
  GoOnTo("2026-06-01 13:59");
  // Only the addresses in first are compared after 14:00. They are not followed, as those ships
  // may be gone by then.
  const auto first = ships();
  GoOnTo("2026-06-01 14:00");
  EXPECT_EQ(maps().size(), 3u);
  EXPECT_TRUE(std::ranges::none_of(ships(), [&](auto* ship) { return std::ranges::count(first, ship) > 0; }));
  EXPECT_GT(Of<PlayerWalletOnline>(kAli).gold, before + 100'000) << "who hurt one that left is paid for it";
  EXPECT_THAT(CaptainWorld::ScreenOf(*veli), HasSubstr("Liberty's Wrath"));

  const auto screenAtLevel = [this](int32_t level) {
    world.Drop(*veli);
    veli = &world.Arrive(kVeli, "Veli");
    In(world.server(), [&] { Of<PlayerLevelOnline>(kVeli).currentLevel = level; });
    world.Run(9s);
    return CaptainWorld::ScreenOf(*veli);
  };
  EXPECT_THAT(screenAtLevel(2), Not(HasSubstr("Liberty's Wrath"))) << "all their maps are closed to him";
  EXPECT_THAT(screenAtLevel(8), HasSubstr("Liberty's Wrath")) << "who comes later hears of them";
}

TEST_F(EventDay, StrongShipsComeOnTimeAfterTheClockWasWrong) {
  int day = 2;
  // The days are 2, 3 and 4 June; the wrong times lie weeks ahead, a year ahead and a month
  // behind.
  for (const char* wrong : {"2026-07-09 17:00", "2027-06-01 17:00", "2026-05-01 17:00"}) {
    const std::string today = Format("2026-06-{0:D2}", day++);
    GoOnTo(today + " 13:30");
    GoOnTo(wrong);
    GoOnTo(today + " 13:31");
    const auto before = Afloat("Freedom");
    GoOnTo(today + " 14:00");
    const auto after = Afloat("Freedom");
    EXPECT_EQ(after.size(), 3u);
    EXPECT_TRUE(std::ranges::none_of(after, [&](auto* ship) { return std::ranges::count(before, ship) > 0; }))
        << wrong;
  }
}

TEST_F(EventDay, PearlHoursFollowTheServersClock) {
  GoOnTo("2027-01-02 11:00");
  const auto left = [this] {
    world.Run(6s);
    return In(*ali, [] {
      Clock::Current().SetUtc(*ParseTime("2020-01-01", "yyyy-MM-dd"));  // his own clock is wrong
      return PearlEventNetworkOnline::SecondsRemaining();
    });
  };
  EXPECT_EQ(left(), 0);
  GoOnTo("2027-01-02 23:00");
  // From 23:00 to midnight is 3600 seconds, and the six that left() runs fit into the 20 allowed.
  EXPECT_NEAR(left(), 3600, 20);
  GoOnTo("2027-01-03 00:00");
  EXPECT_EQ(left(), 0);
}
