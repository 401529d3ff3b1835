#include "game/loadtest/LocalTestAccountFiller.h"

#include <gtest/gtest.h>

#include "app/Folders.h"
#include "common/maps/OwnShip.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "support/AtSea.h"
#include "support/BotWorld.h"

namespace {

struct Hold {
  int64_t gold;
  size_t cannons;  // kinds of them
  bool operator==(const Hold&) const = default;
};

Hold SignIn(const Words& words, const Path& data, int64_t versionBefore = 0) {
  Program program({.commandLine = words, .dataFolder = data, .resourceFolders = ResourceFolders()});
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  if (versionBefore > 0) PlayerSaveUtility::SaveLong(1, LocalTestAccountFiller::FlagKey, versionBefore);
  ComeToSea("Ali");
  auto& wallet = *OfOwnShip<PlayerWalletOnline>();
  const Hold hold = {wallet.gold, OfOwnShip<PlayerCannonInventoryOnline>()->depotCannons.Size()};
  (void)wallet.ServerSpendGold(20'000'000);
  return hold;
}

}  // namespace

TEST(LocalTestAccountFiller, FillsOnlyWhereATestAsksForIt) {
  const TemporaryFolder folder;
  const Words test = kLoadTest + Words{"-localtestfill"};
  const Hold poor = SignIn({"-localtestfill"}, folder.path() / "player");
  EXPECT_LT(poor.gold, 100'000);

  const Hold full = SignIn(test, folder.path() / "test");
  EXPECT_GE(full.gold, LocalTestAccountFiller::GoldTarget);
  EXPECT_GT(full.cannons, poor.cannons);
  EXPECT_EQ(SignIn(test, folder.path() / "test"), (Hold{LocalTestAccountFiller::GoldTarget, full.cannons}))
      << "what was spent is there again";
  EXPECT_EQ(SignIn(test, folder.path() / "earlier", 1).cannons, poor.cannons) << "the gift comes once";
}
