#include "Fight.h"
#include "common/saving/PlayerSaveUtility.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"

namespace {

struct Skins : Fight {
  Skins() {
    In(world.server(), [] {
      auto& skins = Content().skins;
      skins.Add({.skinId = 1});
      skins.Add({.skinId = 2, .requiredEliteLevel = 2, .bonusHp = 500});
      skins.Add({.skinId = 101, .skinCategory = ShipSkinCategory::Special, .bonusHp = 1000});
      skins.Add({.skinId = 900, .skinCategory = ShipSkinCategory::Admin});
    });
  }
  // Which one the ship wears after the captain has asked for it.
  int32_t Select(int32_t skinId) {
    In(*ali, [&] {
      auto* skins = Network::Current().localPlayer()->object().Get<PlayerShipSkinOnline>();
      skins->ToServer<&PlayerShipSkinOnline::CmdSelectSkin>(skinId);
    });
    world.Run(400ms);
    return Of<PlayerShipSkinOnline>(kAli).selectedSkinId;
  }
  std::pair<int32_t, int32_t> Hull() { return {Stats(kAli).currentHp, Stats(kAli).maxHp}; }
};

using HullOf = std::pair<int32_t, int32_t>;

}  // namespace

TEST_F(Skins, AreWornByWhoHasEarnedThem) {
  EXPECT_EQ(Select(2), 1) << "elite level 1";
  EXPECT_EQ(Select(101), 1) << "not owned";
  EXPECT_EQ(Select(900), 1) << "for staff";
  EXPECT_EQ(Select(77), 1) << "unknown";
  In(world.server(), [&] {
    Stats(kAli).currentHp = 500;
    Stats(kAli).ServerAddElitePoint(100'000);
    Of<PlayerShipSkinOnline>(kAli).ServerUnlockSpecialSkin(101);
  });
  EXPECT_EQ(Select(2), 2);
  EXPECT_EQ(Hull(), HullOf(750, 1500)) << "the same share of a larger hull";
  EXPECT_EQ(Select(101), 101);
  EXPECT_EQ(Hull(), HullOf(1250, 2500)) << "its own 1000, and what the elite skin gave";
  In(world.server(), [&] { Stats(kAli).lastDamageTime = Clock::Current().NetworkTime(); });
  EXPECT_EQ(Select(1), 101) << "not in a fight";
  EXPECT_TRUE(
      In(world.server(), [&] { return Of<PlayerShipSkinOnline>(kAli).ServerRevokeSpecialSkin(101); }));
  EXPECT_EQ(Of<PlayerShipSkinOnline>(kAli).selectedSkinId, 1);
  EXPECT_EQ(Hull(), HullOf(500, 1000));
}

TEST_F(Skins, AreWornAgainWithTheSameHull) {
  In(world.server(), [&] { Of<PlayerShipSkinOnline>(kAli).ServerUnlockSpecialSkin(101); });
  ASSERT_EQ(Select(101), 101);
  In(world.server(), [&] { Stats(kAli).currentHp = 1700; });
  for (int times = 0; times < 3; ++times) {
    world.Drop(*ali);
    world.frameStep = 0.25;
    world.Run(700s);
    ali = &world.Arrive(kAli, "Ali");
    world.Run(2s);
    EXPECT_EQ(Hull(), HullOf(1700, 2000)) << "nobody repairs by signing in";
  }
}

TEST_F(Skins, AndTrophiesNeitherRepairNorHurtWhenTheyAreChangedQuickly) {
  In(world.server(), [&] {
    Of<PlayerShipSkinOnline>(kAli).ServerUnlockSpecialSkin(101);
    Stats(kAli).ServerRefitHull(500);  // a trophy's
    Stats(kAli).currentHp = 300;
  });
  const auto trophy = [&](int32_t hp) { In(world.server(), [&] { Stats(kAli).ServerRefitHull(hp); }); };
  for (int times = 0; times < 10; ++times) {
    trophy(-500);
    Select(101);
    trophy(500);
    Select(1);
  }
  EXPECT_EQ(Hull(), HullOf(300, 1500));
}

TEST_F(Fight, ABonusThatEndsTakesOnlyWhatTheHullNoLongerHolds) {
  const auto hullAfter = [&](int32_t hp) {
    return In(world.server(), [&] {
      auto& stats = Stats(kAli);
      stats.ServerAddMaxHp(1000);
      stats.currentHp = hp;
      stats.ServerAddMaxHp(-1000);
      return HullOf(stats.currentHp, stats.maxHp);
    });
  };
  EXPECT_EQ(hullAfter(900), HullOf(900, 1000));
  EXPECT_EQ(hullAfter(1700), HullOf(1000, 1000));
}

TEST_F(Skins, ComeOverFromTheirOldFiles) {
  constexpr int32_t kOld = 7;
  const Path folder = world.server().dataFolder;
  WriteFile(folder / "specialskins_7.dat", " 101, x,, -3,101\n");
  WriteFile(folder / "selectedskin_7.dat", "101");
  world.Arrive(kOld, "Eski");
  world.Run(1s);
  EXPECT_EQ(Of<PlayerShipSkinOnline>(kOld).selectedSkinId, 101);
  EXPECT_EQ(Of<PlayerShipSkinOnline>(kOld).unlockedSpecialSkins.Get(), std::vector{101});
  EXPECT_TRUE(std::filesystem::exists(folder / "specialskins_7.dat.migrated"));
  EXPECT_EQ(In(world.server(), [] { return PlayerSaveUtility::LoadInt(kOld, "SelectedSkin"); }), 101);
}

TEST_F(Fight, KeepsItsExperience) {
  In(world.server(), [&] {
    Stats(kAli).ServerAddXp(300);
    Stats(kAli).ServerAddElitePoint(99'999);
  });
  EXPECT_EQ(Stats(kAli).eliteLevel, 1);
  In(world.server(), [&] { Stats(kAli).ServerAddElitePoint(1); });
  EXPECT_EQ(Stats(kAli).eliteLevel, 2);
  world.Drop(*ali);
  world.frameStep = 0.25;
  world.Run(700s);
  ali = &world.Arrive(kAli, "Ali");
  // Earned before the account is loaded, and added to what it has.
  In(world.server(), [&] { Stats(kAli).ServerAddXp(50); });
  world.Run(2s);
  EXPECT_EQ(Stats(kAli).totalXp, 350);
  EXPECT_EQ(Stats(kAli).elitePoint, 100'000);
  EXPECT_EQ(Stats(kAli).eliteLevel, 2);
  In(world.server(), [&] { Stats(kAli).ServerAddElitePoint(INT32_MAX); });
  EXPECT_EQ(Stats(kAli).eliteLevel, 15) << "points don't wrap";
}

// The gun loader works first, and the fuse boy waits for him.
TEST_F(Fight, HiresCrewsForDays) {
  constexpr int64_t kDay = 86'400;
  In(world.server(), [&] {
    auto& crews = Of<PlayerTimedBuffOnline>(kAli);
    const int64_t now = Clock::UnixNow();
    crews.ServerAddFuseBoyDays(0);
    EXPECT_EQ(crews.GetReloadMultiplier(), 1);
    crews.ServerAddFuseBoyDays(1);
    EXPECT_EQ(crews.GetReloadMultiplier(), 0.8f);
    crews.ServerAddGunLoaderDays(14);
    EXPECT_EQ(crews.GetReloadMultiplier(), 0.6f) << "not both";
    EXPECT_EQ(crews.gunLoaderEndUnix - now, 14 * kDay);
    EXPECT_EQ(crews.fuseBoyEndUnix - now, 15 * kDay);
    crews.ServerAddFuseBoyDays(1);
    EXPECT_EQ(crews.fuseBoyEndUnix - now, 16 * kDay);
    crews.ServerAddCrystalBlessingDays(1);
    EXPECT_EQ(Of<ShipMovement>(kAli).timedBuffSpeedMultiplier, 1.1f);
    auto& cannons = Of<PlayerCannonInventoryOnline>(kAli);
    EXPECT_EQ(cannons.CurrentMaxEquippedCannons(), 115);
    cannons.equippedCannons.Set("gun", 112);
    Clock::Current().SetUtc(Clock::Current().UtcNow() + std::chrono::hours(25));
  });
  world.Run(1s);
  EXPECT_EQ(Of<ShipMovement>(kAli).timedBuffSpeedMultiplier, 1) << "it has ended";
  EXPECT_EQ(*Of<PlayerCannonInventoryOnline>(kAli).equippedCannons.Find("gun"), 105);
  EXPECT_EQ(*Of<PlayerCannonInventoryOnline>(kAli).depotCannons.Find("gun"), 7);
}

TEST_F(Skins, BringBackWhatTheyTookAlong) {
  In(world.server(), [&] { Of<PlayerShipSkinOnline>(kAli).ServerUnlockSpecialSkin(101); });
  ASSERT_EQ(Select(101), 101);
  const struct {
    std::string meanwhile;
    std::function<void(PlayerStatsOnline&)> act;
    int32_t hp;
  } cases[] = {
      {"nothing", [](auto&) {}, 200},
      {"healed", [](auto& ship) { ship.ServerHeal(500); }, 700},
      {"hit", [](auto& ship) { ship.ServerTakeDamage(50); }, 150},
      {"healed with a part of it",
       [](auto& ship) {
         ship.ServerRefitHull(500);
         ship.ServerHeal(500);
         ship.ServerRefitHull(-500);
       },
       700},
      {"back from a duel without losses", [](auto& ship) { ship.ServerSetHpForDuel(1500); }, 1600},
      {"sunk, and healed",
       [](auto& ship) {
         ship.ServerAdminRestoreFull();
         ship.ServerTakeDamage(1000);
         ship.ServerRespawnRandom();
         ship.ServerHeal(500);
       },
       700},
      {"mended by staff", [](auto& ship) { ship.ServerAdminRestoreFull(); }, 2000},
  };
  for (const auto& [meanwhile, act, hp] : cases) {
    In(world.server(), [&] { Stats(kAli).currentHp = 200; });
    Select(1);
    EXPECT_EQ(Hull(), HullOf(100, 1000));
    In(world.server(), [&] {
      act(Stats(kAli));
      Stats(kAli).lastDamageTime = -1000;
    });
    Select(101);
    EXPECT_EQ(Hull(), HullOf(hp, 2000)) << meanwhile;
  }
}
