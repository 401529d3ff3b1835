#include "game/combat/CombatRange.h"
#include "npc/EnemySea.h"

namespace {

class BonusMaps : public EnemySea {
 protected:
  BonusMaps() {
    Content().items.Add({.itemId = "bonus_map_green"});
    BonusMapDatabase::MapDef green;
    green.waves = {{.npcs = {{"Pirate", 3}}, .reward = {.gold = 100}},
                   {.npcs = {{"Pirate", 2}}, .reward = {.gold = 50}}};
    green.prizes = {{.value = 300}, {.type = BonusMapDatabase::PrizeType::SpecialSkin}};
    Content().bonusMaps->maps = {green};
  }
  PlayerBonusMapOnline& AddGuest(int32_t mapItems) {
    Object& ship = AddCaptain({50, 50});
    ship.Get<PlayerItemInventoryOnline>()->ServerAddItem("bonus_map_green", mapItems);
    ship.Get<PlayerStatsOnline>()->adminGodMode = true;
    auto& guest = *ship.Get<PlayerBonusMapOnline>();
    guest.ServerLoad(5);
    return guest;
  }
  void SinkAll() {
    for (auto* npc : program.scene.All<NpcIdentityOnline>()) npc->ServerTakeDamage(10'000, nullptr);
  }
  static std::string MapOf(const Component& guest) {
    return guest.object().Get<MapLocationOnline>()->MapCode();
  }
};

TEST_F(BonusMaps, AreWonWaveByWave) {
  PlayerBonusMapOnline &ali = AddGuest(1), &banu = AddGuest(0);
  EXPECT_EQ(banu.ServerCanEnter(0), "BONUSMAP_NO_MAP");
  auto& wallet = *ali.object().Get<PlayerWalletOnline>();
  wallet.ServerSetCurrencies(INT64_MAX - 149, 0);
  ali.ServerEnter(0);
  EXPECT_FALSE(ali.IsInRun()) << "its 150 gold would not fit";
  wallet.ServerSetCurrencies(0, 0);
  ali.ServerEnter(0);
  EXPECT_EQ(MapOf(ali), "21/1");
  EXPECT_EQ(ali.ServerCanEnter(0), "BONUSMAP_ALREADY_INSIDE");
  Run(5);
  EXPECT_EQ(ali.AliveCount(), 3);
  Run(10);
  for (const auto* npc : program.scene.All<NpcIdentityOnline>()) {
    const float distance =
        CombatRange::Distance(npc->object().position().Flat(), ali.object().position().Flat());
    EXPECT_NEAR(distance, 9, 2) << "on a ring round the captain";
  }
  SinkAll();
  Run(6);
  EXPECT_EQ(ali.RunWave(), 2);
  EXPECT_EQ(ali.AliveCount(), 2);
  SinkAll();
  Run(1);
  EXPECT_FALSE(ali.IsInRun());
  EXPECT_EQ(wallet.gold, 150);
  EXPECT_EQ(ali.object().Get<PlayerItemInventoryOnline>()->GetItemAmount("bonus_map_green"), 0);
  EXPECT_EQ(ali.object().Get<PlayerStatsOnline>()->maxHp, 1300) << "the hull prize; the other is no skin";
  EXPECT_EQ(ali.TotalRunsToday(), 1);
  Run(9);
  EXPECT_EQ(MapOf(ali), "1/1");
}

TEST_F(BonusMaps, GoOnWhereTheyWereLeft) {
  PlayerBonusMapOnline &ali = AddGuest(1), &banu = AddGuest(1);
  ali.ServerEnter(0);
  banu.ServerEnter(0);
  EXPECT_EQ(MapOf(banu), "21/2") << "each has the sea for itself";
  Run(5);
  SinkAll();
  Run(6);
  ali.object().Get<PlayerStatsOnline>()->adminGodMode = false;
  ali.object().Get<PlayerStatsOnline>()->ServerTakeDamage(5000);
  EXPECT_FALSE(ali.IsInRun());
  EXPECT_EQ(ali.StateOf(0).pausedWave, 2);
  banu.object().Get<ShipMovement>()->ServerPlaceOnMap(1, 1, {50, 50});
  Run(1);
  EXPECT_FALSE(banu.IsInRun());
  EXPECT_EQ(Count<NpcIdentityOnline>(), 0u);
  banu.ServerEnter(0);
  EXPECT_EQ(MapOf(banu), "21/2") << "the first one has sunk there";
  EXPECT_EQ(banu.RunWave(), 2);
}

TEST_F(BonusMaps, WaitForACaptainWhoseLineBroke) {
  PlayerBonusMapOnline& ali = AddGuest(1);
  ali.ServerEnter(0);
  Run(5);
  ASSERT_EQ(ali.AliveCount(), 3);
  auto& keeper = *ali.object().Get<PlayerOfflineKeeper>();
  keeper.isOffline = true;
  Run(1);
  EXPECT_EQ(Count<NpcIdentityOnline>(), 0u) << "nobody fires at a ship without a captain";
  keeper.isOffline = false;
  Run(5);
  EXPECT_EQ(ali.RunWave(), 1);
  EXPECT_EQ(ali.AliveCount(), 3) << "the wave comes anew";

  keeper.isOffline = true;
  Run(1);
  keeper.isOffline = false;
  ali.object().Get<ShipMovement>()->ServerPlaceOnMap(1, 1, {50, 50});
  ali.ServerEnter(0);
  Run(5);
  SinkAll();
  Run(1);
  EXPECT_EQ(ali.object().Get<PlayerWalletOnline>()->gold, 100) << "one run at a time, and one reward";
}

}  // namespace
