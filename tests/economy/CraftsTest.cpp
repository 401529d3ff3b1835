#include "Harbour.h"
#include "common/maps/ShipMovement.h"
#include "game/economy/MojoDataOnline.h"
#include "game/economy/PlayerWorkshopOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerTrophyOnline.h"

namespace {

struct CraftsTest : Harbour {
  Program* client;
  static void FillCrafts(Catalogues& content) {
    content.workshop.Add({.id = "forge",
                          .inputCannon = "cannon_30",
                          .outputCannon = "cannon_60",
                          .scrap = 2,
                          .wood = 1,
                          .cloth = 1,
                          .gold = 500});
    content.mojo->rewardsPerUse = 2;
    content.mojo->rewards = {
        {.rewardType = MojoRewardType::Item, .itemAsset = "patch", .minCount = 3, .maxCount = 3}};
  }
  CraftsTest() : Harbour(FillCrafts) {
    client = &world.Arrive(kAli);
    world.Run(3s);
  }
  template <class T, auto Command, class... Arguments>
  void Order(Arguments... arguments) {
    In(*client, [&] {
      Network::Current().localPlayer()->object().Get<T>()->template ToServer<Command>(arguments...);
    });
    world.Run(1100ms);
  }
};

}  // namespace

TEST_F(CraftsTest, TheWorkshopTakesWhatItNeeds) {
  auto& workshop = Of<PlayerWorkshopOnline>();
  const WorkshopRecipe& recipe = In(
      world.server(), []() -> const auto& { return Content().workshop[0]; });
  const auto reason = [&] { return In(world.server(), [&] { return workshop.BlockReason(&recipe); }); };
  EXPECT_EQ(reason(), "level");
  In(world.server(), [&] { Of<PlayerLevelOnline>().currentLevel = 4; });
  EXPECT_EQ(reason(), "gold");
  In(world.server(), [&] { Of<PlayerWalletOnline>().ServerAddGold(600); });
  EXPECT_EQ(reason(), "materials");
  In(world.server(), [&] {
    PlayerTrophyOnline::ServerAdd(Ship(), "sink_npc", 3);
    PlayerTrophyOnline::ServerAdd(Ship(), "kill_monster", 1);
    PlayerTrophyOnline::ServerAdd(Ship(), "glitter_pickup", INT32_MAX);
  });
  EXPECT_EQ(workshop.cloth, PlayerWorkshopOnline::MaterialCap);
  EXPECT_EQ(reason(), "depot") << "all cannons are on the ship";
  In(world.server(), [&] { Of<PlayerCannonInventoryOnline>().CmdUnequipAll(); });
  In(world.server(), [&] { Of<ShipMovement>().ServerPlaceOnMap(3, 1, {66, 198}); });
  EXPECT_EQ(reason(), "safe_map");
  In(world.server(), [&] { Of<ShipMovement>().ServerPlaceOnMap(1, 1, {66, 66}); });

  Order<PlayerWorkshopOnline, &PlayerWorkshopOnline::CmdCraft>(std::string("forge"));
  Order<PlayerWorkshopOnline, &PlayerWorkshopOnline::CmdCraft>(std::string("forge"));  // without gold
  EXPECT_EQ(Of<PlayerWalletOnline>().gold, 100);
  EXPECT_EQ(Of<PlayerCannonInventoryOnline>().OwnedOf("cannon_60"), 1);
  EXPECT_EQ(Of<PlayerCannonInventoryOnline>().OwnedOf("cannon_30"), 17);
  EXPECT_EQ(workshop.scrap, 1);
}

TEST_F(CraftsTest, TheCauldronIsPaidInMojoOrPearls) {
  auto& wallet = Of<PlayerWalletOnline>();
  const auto patches = [&] { return Of<PlayerItemInventoryOnline>().GetItemAmount("patch"); };
  const auto use = [&](int32_t uses, bool mayTakePearls = true) {
    Order<MojoDataOnline, &MojoDataOnline::CmdUseMojoKazan>(uses, mayTakePearls);
  };
  use(1);
  EXPECT_EQ(patches(), 0) << "neither Mojo nor pearls";
  In(world.server(), [&] {
    wallet.ServerAddMojo(3);
    wallet.ServerAddPearl(1000);
  });
  use(2);
  EXPECT_EQ(wallet.mojo, 1);
  EXPECT_EQ(patches(), 12);
  use(2, false);
  EXPECT_EQ(wallet.pearl, 1000) << "the second of two clicks finds the Mojo gone";
  use(5);
  EXPECT_EQ(wallet.mojo, 1) << "too few: pearls pay for all";
  EXPECT_EQ(wallet.pearl, 500);
  use(0);
  EXPECT_EQ(wallet.mojo, 0) << "at least one";
  EXPECT_EQ(patches(), 48);
  In(world.server(), [&] { Of<PlayerItemInventoryOnline>().ServerAddItem("patch", 99'950); });
  use(2);
  EXPECT_EQ(wallet.pearl, 500) << "no room";
}
