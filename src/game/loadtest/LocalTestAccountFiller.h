// Fills the hold of whoever tries the game out on a host of his own: one of everything once, and money and
// stocks at every sign-in. Only with -localtestfill in a load test, and only for the host's own captain:
//   build/dev/play <folder> 1280 720 -loadtest -localtestfill
#pragma once

#include "engine/Routine.h"

class LocalTestAccountFiller : public Component {
 public:
  static constexpr int64_t FillVersion = 2;
  static constexpr std::string_view FlagKey = "local_test_fill";  // the version that the account was given
  static constexpr int32_t GoldTarget = 50'000'000, PearlTarget = 5'000'000, CoinTarget = 100'000,
                           MojoTarget = 10'000, AmmoTarget = 1'000'000, HarpoonTarget = 100'000,
                           ItemTarget = 1'000;

  void OnCreate() override;

 private:
  static void Fill(const Object& ship, int32_t accountId);
  // Both say how many things have come.
  static int TopUp(const Object& ship);
  static int GiveOnce(const Object& ship);
};
