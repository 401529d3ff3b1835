// A year of events by the clock, with the restarts that matter.
#include "events/EventDay.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/events/PearlEventNetworkOnline.h"
#include "game/events/ServerEventSwitches.h"

TEST_F(EventDay, AYearsEventsComeAndGo) {
  // Names are added in a fixed order, pearls last, so the expected strings must keep that order
  // and the blank after each name.
  const auto goingOn = [this] {
    Place(kAli, 1, 1);
    world.Run(8s);
    std::string events;
    for (const auto& [kind, event] : {std::pair{"Dreadfang", "ravens "},
                                      {"Hollow Lantern", "pumpkins "},
                                      {"Void Kraken", "Kraken "},
                                      {"Frostjaw", "winter "}}) {
      if (!Afloat(kind).empty()) events += event;
    }
    if (In(*ali, [] { return PearlEventNetworkOnline::SecondsRemaining(); }) > 0) events += "pearls ";
    return events;
  };
  const auto switchHalloween = [this](bool on) {
    // The switch belongs to the server, so it is thrown inside the server's program; the answer it
    // gives is dropped.
    In(world.server(),
       [on] { ServerEventSwitches::ServerSetHalloweenRuntime(on, [](const std::string&) {}); });
  };
  const auto pearls = [this] { return Of<PlayerWalletOnline>(kAli).pearl.Get(); };

  EXPECT_EQ(goingOn(), "");
  GoOnTo("2026-10-24 12:00");
  switchHalloween(true);
  EXPECT_EQ(goingOn(), "ravens pumpkins ");
  StartAnew("2026-10-25 09:02");
  EXPECT_EQ(goingOn(), "ravens pumpkins ") << "those of nine o'clock";
  StartAnew("2026-10-25 10:00");
  EXPECT_EQ(goingOn(), "ravens ") << "none comes twice";
  switchHalloween(false);
  StartAnew("2026-11-02 09:02");
  EXPECT_EQ(goingOn(), "");

  GoOnTo("2026-11-20 20:50");
  EXPECT_EQ(goingOn(), "");
  GoOnTo("2026-11-20 21:00");
  EXPECT_EQ(goingOn(), "Kraken ");
  // This blow has to sink the first Kraken, or the one seen on the 28th would not prove that
  // another came.
  Hit(*Afloat("Void Kraken")[0], 10'000'000, kAli);
  GoOnTo("2026-11-28 20:00");
  EXPECT_EQ(goingOn(), "Kraken ") << "another one";
  // Taken an hour before the end at 21:00, so the growth measured after it includes the reward.
  const int64_t before = pearls();
  GoOnTo("2026-11-28 21:00");
  world.Run(20s);
  const int64_t after = pearls();
  EXPECT_GT(after, before) << "the best are rewarded";
  StartAnew("2026-11-29 09:02");
  world.Run(20s);
  EXPECT_EQ(goingOn(), "");
  // Starting anew after the end must not pay again. Fewer than 1000 further pearls are let
  // through, so small gains from elsewhere do not fail the test.
  EXPECT_LT(pearls(), after + 1000) << "once";

  // Three checks bound the pearl hours: they run at noon on 2 January and are over at midnight,
  // while winter lasts on.
  GoOnTo("2026-11-30 21:00");
  EXPECT_EQ(goingOn(), "winter ");
  GoOnTo("2027-01-02 12:00");
  EXPECT_EQ(goingOn(), "winter pearls ");
  GoOnTo("2027-01-03 00:00");
  EXPECT_EQ(goingOn(), "winter ");
  StartAnew("2027-01-11 09:02");
  EXPECT_EQ(goingOn(), "");
}
