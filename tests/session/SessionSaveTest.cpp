#include <gtest/gtest.h>

#include "common/content/Catalogues.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/ShipMovement.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/server/PlayerSessionSaveOnline.h"
#include "game/store/PlayerPremiumOnline.h"
#include "support/CaptainWorld.h"

namespace {

struct SessionSave : testing::Test {
  CaptainWorld world{FillTables};

  static void FillTables(Catalogues& content) {
    content.playerShip->startingAmmo = {{"hollow_shot", 2000}, {"explosive", 200}};
    for (const char* id : {"hollow_shot", "explosive", "ice"}) content.ammunition.Add({.ammoId = id});
    for (const char* id : {"bone", "steel"}) content.harpoons.Add({.harpoonId = id});
    for (const char* id : {"powder", "shield"}) content.items.Add({.itemId = id});
    content.cannons.Add({.cannonId = "cannon_30"});
    content.cannons.Add({.cannonId = "cannon_50", .hitChancePercent = 90});
    content.sails.Add({.sailId = "rig_sail"});
  }
  // The account's ship, two seconds after it signed in.
  Object& Return(int32_t account) {
    if (client_) {
      world.Drop(*client_);
      world.Run(700s);  // the kept ship is gone too
    }
    client_ = &world.Arrive(account);
    world.Run(2s);
    return world.ShipOf(account)->object();
  }

 private:
  Program* client_ = nullptr;
};

int32_t CountOf(const EquipmentDepot::Counts& counts, const std::string& id) {
  const int32_t* count = counts.Find(id);
  return count ? *count : 0;
}

}  // namespace

TEST_F(SessionSave, ArmsANewCaptainOnce) {
  Object& first = Return(5);
  EXPECT_EQ(CountOf(first.Get<PlayerCannonInventoryOnline>()->equippedCannons, "cannon_30"), 20);
  EXPECT_EQ(CountOf(first.Get<PlayerShipInventoryOnline>()->equippedSails, "rig_sail"), 3);
  EXPECT_EQ(first.Get<ShipMovement>()->flatSpeedBonus, 105) << "three sails of 35";

  Object& again = Return(5);
  EXPECT_EQ(CountOf(again.Get<PlayerCannonInventoryOnline>()->equippedCannons, "cannon_30"), 20);
  EXPECT_EQ(CountOf(again.Get<PlayerCannonInventoryOnline>()->depotCannons, "cannon_30"), 0);
  EXPECT_EQ(again.Get<ShipMovement>()->flatSpeedBonus, 105);
}

TEST_F(SessionSave, KeepsTheShipAsItWas) {
  const auto supportsOf = [](Object& ship) {
    auto& supports = *ship.Get<PlayerTimedBuffOnline>();
    return std::array{&supports.crystalBlessingEndUnix, &supports.repairmanJohnEndUnix,
                      &supports.mojoDeckEndUnix, &supports.fuseBoyEndUnix, &supports.gunLoaderEndUnix};
  };
  Object& ship = Return(5);
  EXPECT_EQ(CountOf(ship.Get<PlayerAmmoInventoryOnline>()->ammoAmounts, "hollow_shot"), 2000);
  EXPECT_EQ(ship.Get<PlayerAmmoInventoryOnline>()->selectedAmmoId.Get(), "hollow_shot");
  In(world.server(), [&] {
    ship.Get<PlayerStatsOnline>()->currentHp = 0;  // sunk
    ship.Get<PlayerAmmoInventoryOnline>()->ammoAmounts.Remove("hollow_shot");
    ship.Get<PlayerAmmoInventoryOnline>()->ammoAmounts.Set("ice", 7);
    ship.Get<PlayerAmmoInventoryOnline>()->selectedAmmoId = "ice";
    ship.Get<PlayerItemInventoryOnline>()->itemAmounts.Set("powder", 12);
    ship.Get<PlayerHarpoonOnline>()->inventory.Set("steel", 3);
    ship.Get<PlayerPremiumOnline>()->premiumExpireUnix = 1'900'000'000;
    for (auto* end : supportsOf(ship)) *end = 1'900'000'000;
  });

  Object& later = Return(5);
  const auto& ammo = *later.Get<PlayerAmmoInventoryOnline>();
  EXPECT_EQ(later.Get<PlayerStatsOnline>()->currentHp, 1);
  EXPECT_EQ(CountOf(ammo.ammoAmounts, "hollow_shot"), 0) << "what was fired does not come back";
  EXPECT_EQ(CountOf(ammo.ammoAmounts, "explosive"), 200);
  EXPECT_EQ(CountOf(ammo.ammoAmounts, "ice"), 7);
  EXPECT_EQ(ammo.selectedAmmoId.Get(), "ice");
  EXPECT_EQ(CountOf(later.Get<PlayerItemInventoryOnline>()->itemAmounts, "powder"), 12);
  EXPECT_EQ(CountOf(later.Get<PlayerHarpoonOnline>()->inventory, "steel"), 3);
  EXPECT_EQ(later.Get<PlayerHarpoonOnline>()->selectedHarpoonId.Get(), "bone")
      << "the first, when none was chosen";
  EXPECT_EQ(later.Get<PlayerPremiumOnline>()->premiumExpireUnix, 1'900'000'000);
  for (const auto* end : supportsOf(later)) EXPECT_EQ(*end, 1'900'000'000);
}

TEST_F(SessionSave, AHitWhileTheCaptainSignsInMakesNoWholeShip) {
  In(world.server(), [] { PlayerSaveUtility::SaveInt(5, "Hp", 300); });
  world.SignIn(5);
  ASSERT_TRUE(world.RunUntil([&] { return world.ShipOf(5) != nullptr; }));
  Object& ship = world.ShipOf(5)->object();
  ASSERT_FALSE(PlayerModule::AreAllLoaded(ship));
  In(world.server(), [&] { ship.Get<PlayerStatsOnline>()->ServerTakeDamage(100); });
  world.Run(2s);
  EXPECT_EQ(ship.Get<PlayerStatsOnline>()->currentHp, 300);
}

TEST_F(SessionSave, KeepsWhatWasBoughtBeforeTheFirstVoyage) {
  In(world.server(), [] {
    PlayerSaveUtility::SaveLong(5, "PremiumExpire", 1'900'000'000);
    PlayerSaveUtility::SaveInt(5, "Item_powder", 12);
    PlayerSaveUtility::SaveInt(5, "Ammo_explosive", 50);
    PlayerSaveUtility::SaveString(5, "CannonDepot", "cannon_50|2;");
  });
  Object& ship = Return(5);
  EXPECT_EQ(ship.Get<PlayerPremiumOnline>()->premiumExpireUnix, 1'900'000'000);
  EXPECT_EQ(CountOf(ship.Get<PlayerItemInventoryOnline>()->itemAmounts, "powder"), 12);
  EXPECT_EQ(CountOf(ship.Get<PlayerAmmoInventoryOnline>()->ammoAmounts, "explosive"), 250);
  EXPECT_EQ(CountOf(ship.Get<PlayerAmmoInventoryOnline>()->ammoAmounts, "hollow_shot"), 2000);
  const auto& cannons = ship.Get<PlayerCannonInventoryOnline>()->equippedCannons;
  EXPECT_EQ(CountOf(cannons, "cannon_50"), 2);
  EXPECT_EQ(CountOf(cannons, "cannon_30"), 20) << "and what every new captain is given";
}

TEST_F(SessionSave, LeadsFromSpecialMapsBackToTheSea) {
  In(world.server(), [] {
    const std::pair<const char*, int32_t> values[] = {
        {"HasSave", 1}, {"MapNumber", 21}, {"MapLayer", 5}, {"PreHuntMapNumber", 22}, {"PreHuntMapLayer", 3}};
    for (const auto& [category, value] : values) PlayerSaveUtility::SaveInt(5, category, value);
    PlayerSaveUtility::SaveFloat(5, "PosX", 9999);
    PlayerSaveUtility::SaveFloat(5, "PosY", 9999);
    PlayerSaveUtility::SaveString(5, "SpecialSkins", "0,-3,961");
  });
  Object& ship = Return(5);
  EXPECT_EQ(ship.Get<MapLocationOnline>()->MapCode(), "1/1");
  EXPECT_TRUE(ship.Get<ShipMovement>()->GetMyMapBounds().Grown(-1).Contains(ship.position().Flat()))
      << "not into its corner";
  EXPECT_EQ(ship.Get<PlayerShipSkinOnline>()->unlockedSpecialSkins.Get(), std::vector<int32_t>{961});
}

TEST_F(SessionSave, KeepsCannonsThatTheCatalogueForgets) {
  In(world.server(), [] { PlayerSaveUtility::SaveString(5, "CannonDepot", "cannon_99|4;cannon_50|2;"); });
  Object& ship = Return(5);
  In(world.server(),
     [&] { ship.Get<PlayerCannonInventoryOnline>()->ServerAddCannonToDepot("cannon_30", 1); });
  const auto saved =
      In(world.server(), [] { return PlayerSaveUtility::LoadIntDictionary(5, "CannonDepot"); });
  ASSERT_TRUE(saved.Contains("cannon_99"));
  EXPECT_EQ(*saved.Find("cannon_99"), 4);
}

TEST_F(SessionSave, HonoursLevelTwelveOnce) {
  Object& ship = Return(5);
  const auto reach = [&](Object& at, int32_t level) {
    In(world.server(), [&] {
      at.Get<PlayerLevelOnline>()->currentLevel = level;
      at.Get<PlayerSessionSaveOnline>()->ServerTryAbyssLordPackage();
    });
  };
  reach(ship, 11);
  EXPECT_EQ(ship.Get<PlayerWalletOnline>()->pearl, 0);
  reach(ship, 12);
  EXPECT_EQ(ship.Get<PlayerWalletOnline>()->pearl, 500'000);
  EXPECT_EQ(ship.Get<PlayerWalletOnline>()->gold, 20'000'000);

  Object& later = Return(5);
  reach(later, 12);
  EXPECT_EQ(later.Get<PlayerWalletOnline>()->pearl, 500'000);
  EXPECT_EQ(later.Get<PlayerShipSkinOnline>()->unlockedSpecialSkins.Get(), std::vector<int32_t>{961});
}

TEST_F(SessionSave, EquipsTheStrongestThatFit) {
  In(world.server(), [] { Content().playerShip->maxEquippedCannons = 25; });
  Object& ship = Return(5);  // with twenty cannons
  auto& cannons = *ship.Get<PlayerCannonInventoryOnline>();
  In(world.server(), [&] {
    cannons.ServerAddCannonToDepot("cannon_30", 10);
    cannons.ServerAddCannonToDepot("cannon_50", 3);
    EXPECT_FALSE(cannons.ServerAddCannonToDepot("cannon_99", 3));
    cannons.ServerAutoEquipStrongestCannons();
  });
  EXPECT_EQ(CountOf(cannons.equippedCannons, "cannon_50"), 3);
  EXPECT_EQ(CountOf(cannons.equippedCannons, "cannon_30"), 22);
  EXPECT_EQ(CountOf(cannons.depotCannons, "cannon_30"), 8);
}
