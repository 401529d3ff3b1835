#include "Fight.h"
#include "common/content/UsableItemDefinition.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"

namespace {

struct Stealth : Fight {
  Stealth() {
    In(world.server(), [&] {
      Content().items.Add({.itemId = "fire", .isProjectileItem = true, .damage = 100});
      for (const int32_t account : {kAli, kVeli})
        Of<PlayerItemInventoryOnline>(account).ServerAddItem("fire", 5);
    });
  }
  void Hide(int32_t account) {
    In(world.server(), [&] { Of<PlayerStealthOnline>(account).ServerHide(3600); });
    world.Run(200ms);
  }
  // A changed client may have noted the number of the ship before it hid.
  void Throw(Program& client, int32_t target) {
    const NetworkRef aim = NetworkRef::To(Stats(target));
    In(client, [&] {
      auto* items = Network::Current().localPlayer()->object().Get<PlayerItemInventoryOnline>();
      items->ToServer<&PlayerItemInventoryOnline::CmdUseProjectileItem>("fire", aim);
    });
    world.Run(3s);
  }
  bool Knows(Program& client, int32_t account) {
    const NetworkRef ship = NetworkRef::To(Stats(account));
    return In(client, [&] { return ship.Get() != nullptr; });
  }
};

}  // namespace

TEST_F(Stealth, KeepsTheShipFromOtherClients) {
  ASSERT_TRUE(Knows(*ali, kVeli));
  Hide(kVeli);
  EXPECT_FALSE(Knows(*ali, kVeli));
  EXPECT_TRUE(Knows(*veli, kVeli));
  world.Run(5s);
  EXPECT_FALSE(Knows(*ali, kVeli));
  Throw(*ali, kVeli);
  EXPECT_EQ(Stats(kVeli).currentHp, 1000);
  Throw(*veli, kAli);
  EXPECT_EQ(Stats(kAli).currentHp, 900) << "thrown fire does not give the ship away";
  EXPECT_FALSE(Knows(*ali, kVeli));
}

TEST_F(Stealth, EndsWithTheFirstShotWhichAllSee) {
  Hide(kVeli);
  int shots = 0;
  In(*ali, [&] {
    Combatant::ShotSeen().Subscribe(Network::Current().localPlayer()->object(),
                                    [&](Combatant&, const Combatant::Shot&) { ++shots; });
  });
  Attack(*veli, kAli);
  world.Run(500ms);
  EXPECT_TRUE(Knows(*ali, kVeli));
  EXPECT_EQ(shots, 1);
}

TEST_F(Stealth, IsNotLostToTheShipsOwnFire) {
  world.network.line.delay = 0.2;
  Attack(*veli, kAli);
  world.Run(1s);
  ASSERT_TRUE(Guns(kVeli).autoAttacking);
  In(world.server(), [&] { Guns(kVeli).nextFireTime = 0; });
  Hide(kVeli);
  world.Run(9s);
  EXPECT_FALSE(Knows(*ali, kVeli));
}

TEST_F(Stealth, IsNoHelpAgainstGunsThatFireAlready) {
  Attack(*ali, kVeli);
  world.Run(500ms);
  Hide(kVeli);
  const int32_t before = Stats(kVeli).currentHp;
  world.Run(9s);
  EXPECT_LT(Stats(kVeli).currentHp, before - 200);
}
