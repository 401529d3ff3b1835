#include "game/npc/NpcCombatController.h"
#include "game/npc/NpcPatrolController.h"
#include "game/server/ServerRestartManager.h"
#include "npc/EnemySea.h"

namespace {

class Fight : public EnemySea {};

int64_t GoldOf(const Object& captain) {
  return captain.Get<PlayerWalletOnline>()->gold;
}

TEST_F(Fight, PaysTheKillerOrAllByTheirDamage) {
  Object &ali = AddCaptain({10, 10}), &banu = AddCaptain({12, 10}), &can = AddCaptain({14, 10});
  const auto hit = [](Enemy& enemy, Object& captain, int32_t damage) {
    enemy.ServerTakeDamage(damage, captain.Get<NetworkIdentity>());
  };
  NpcIdentityOnline& pirate = AddNpc("Pirate", {90, 90});
  hit(pirate, ali, 900);
  EXPECT_EQ(pirate.object().Get<ShipMovement>()->hpPenaltyMultiplier, 0.5f) << "its sails are torn";
  hit(pirate, banu, 500);
  hit(pirate, ali, 500);  // it has sunk already
  EXPECT_EQ(std::pair(GoldOf(ali), GoldOf(banu)), std::pair(int64_t{0}, int64_t{5000}));

  NpcIdentityOnline& admiral = AddNpc("Admiral", {90, 90});
  hit(admiral, ali, 1500);
  hit(admiral, can, 1000);
  hit(admiral, banu, 9999);
  EXPECT_EQ(GoldOf(ali), 1500);
  EXPECT_EQ(GoldOf(can), 1000);
  EXPECT_EQ(GoldOf(banu), 5000 + 2500);
  EXPECT_EQ(ali.Get<PlayerWalletOnline>()->pearl, 8) << "7.5, to the even one";
  Run(1);
  EXPECT_EQ(Count<Enemy>(), 0u);
}

TEST_F(Fight, OfShipsThatManySinkTogetherOnlySomeCanBeBoarded) {
  Content().npcs.Add({.templateName = "Rats",
                      .npcName = "Rats",
                      .npcType = 3,
                      .useDamageShareReward = true,
                      .isBoardableThoughShared = true});
  for (const auto& [name, canBeBoarded] : {std::pair("Pirate", true), {"Admiral", false}, {"Rats", true}})
    EXPECT_EQ(AddNpc(name, {90, 90}).RewardForBoarders().has_value(), canBeBoarded) << name;
}

TEST_F(Fight, PaysForTheDamageBeforeARestart) {
  Object& ali = AddCaptain({10, 10});
  NpcIdentityOnline &hurt = AddNpc("Pirate", {90, 90}), &whole = AddNpc("Pirate", {95, 90});
  hurt.ServerTakeDamage(300, ali.Get<NetworkIdentity>());
  EXPECT_TRUE(hurt.ServerForceExplodeForRestart());
  EXPECT_FALSE(hurt.ServerForceExplodeForRestart());
  EXPECT_FALSE(whole.ServerForceExplodeForRestart());
  EXPECT_EQ(GoldOf(ali), 1500);
  Run(1);
  EXPECT_EQ(Count<Enemy>(), 1u);
}

TEST_F(Fight, ShipsFireAtWhomTheySeeInRange) {
  Object& ali = AddCaptain({40, 40});
  const auto& stats = *ali.Get<PlayerStatsOnline>();
  ali.Get<PlayerStealthOnline>()->invisibleActive = true;
  NpcIdentityOnline& pirate = AddNpc("Pirate", {50, 40});
  pirate.object().Get<ShipMovement>()->neverSleep = true;
  Run(3.5);
  EXPECT_EQ(stats.currentHp, 1000) << "it sees nobody";
  ali.Get<PlayerStealthOnline>()->invisibleActive = false;
  pirate.object().Get<ShipMovement>()->ForceSetPosition({50, 40});
  Run(1.5);
  EXPECT_TRUE(pirate.object().Get<NpcCombatController>()->HasLiveTarget());
  EXPECT_LT(stats.currentHp, 851);
  EXPECT_GT(stats.currentHp, 799) << "one shot until it has reloaded";
  const Vec3 place = pirate.object().position();
  Run(4);
  EXPECT_LT(stats.currentHp, 800);
  EXPECT_EQ(pirate.object().position(), place) << "it lies still between its shots";
}

TEST_F(Fight, OneOutOfReachDoesNotShieldTheOthers) {
  Object& decoy = AddCaptain({40, 40});
  NpcIdentityOnline& pirate = AddNpc("Pirate", {53, 40});
  pirate.object().Get<NpcPatrolController>()->ServerPausePatrol(60);
  Run(3);
  EXPECT_EQ(pirate.object().Get<NpcCombatController>()->CurrentTarget(), decoy.Get<PlayerStatsOnline>());
  Object& raider = AddCaptain({57, 40});
  Run(3);
  EXPECT_LT(raider.Get<PlayerStatsOnline>()->currentHp, 1000);
}

// The captains lie up the screen, where a step counts for more than one across it.
TEST_F(Fight, OnlyGreatShipsAnswerWhoHitsThemFromAfar) {
  Object &gunner = AddCaptain({40, 50.4f}), &other = AddCaptain({40, 49.5f});
  const auto wasHit = [](const Object& captain) {
    return captain.Get<PlayerStatsOnline>()->currentHp < 1000;
  };
  for (const bool isGreat : {false, true}) {
    NpcIdentityOnline& npc = AddNpc(isGreat ? "Admiral" : "Pirate", {40, 40});
    npc.object().Get<NpcPatrolController>()->ServerPausePatrol(60);
    Run(5);
    EXPECT_FALSE(wasHit(gunner)) << "14.9 away";
    npc.ServerTakeDamage(10, gunner.Get<NetworkIdentity>());
    Run(5);
    EXPECT_EQ(wasHit(gunner), isGreat);
    EXPECT_FALSE(wasHit(other)) << "13.6 away, and in peace";
    npc.object().Destroy();
  }
}

// One map of beginners, one of war, and a bonus map.
TEST_F(Fight, AdmiralsFireAtAllAroundButSpareOnlookersInSafeWaters) {
  Content().playerShip->maxHp = 10'000;
  for (const auto& [map, isSafe] : {std::pair(2, true), {3, false}, {21, false}}) {
    Object &hunter = AddCaptain({40, 40}), &onlooker = AddCaptain({46, 40});
    NpcIdentityOnline& admiral = AddNpc("Admiral", {43, 42});
    for (const Object* ship : {&hunter, &onlooker, &admiral.object()})
      ship->Get<MapLocationOnline>()->ServerSetMap(map, 1);
    admiral.object().Get<NpcPatrolController>()->ServerPausePatrol(60);
    const auto wasHit = [](const Object& captain) {
      return captain.Get<PlayerStatsOnline>()->currentHp < 10'000;
    };
    Run(20);
    EXPECT_EQ(wasHit(hunter) && wasHit(onlooker), !isSafe) << map;
    admiral.ServerTakeDamage(10, hunter.Get<NetworkIdentity>());
    Run(20);
    EXPECT_TRUE(wasHit(hunter)) << map;
    EXPECT_EQ(wasHit(onlooker), !isSafe) << map;
    for (Object* ship : {&hunter, &onlooker, &admiral.object()}) ship->Destroy();
  }
}

TEST_F(Fight, ShipsOpenFireFromNearerThanTheyAnswer) {
  const auto& stats = *AddCaptain({40, 40}).Get<PlayerStatsOnline>();
  NpcIdentityOnline& pirate = AddNpc("Pirate", {53, 40});
  pirate.object().Get<NpcPatrolController>()->ServerPausePatrol(60);
  auto& guns = *pirate.object().Get<NpcCombatController>();
  guns.attackRange = 14;
  guns.detectionRange = 12;
  Run(5);
  EXPECT_EQ(stats.currentHp, 1000);
  pirate.ServerTakeDamage(10, &stats.identity());
  Run(5);
  EXPECT_LT(stats.currentHp, 1000);
}

TEST_F(Fight, MonstersFallToHarpoonsAndGiveSpoils) {
  Content().harpoons.Add({.harpoonId = "steel", .damage = 3000, .cooldownSeconds = 2});
  Content().items.Add({.itemId = "powder"});
  Content().monsters[0].itemRewards = {{.itemId = "powder", .minAmount = 3, .maxAmount = 3, .chance = 0}};
  Object& ali = AddCaptain({40, 40});
  auto& harpoons = *ali.Get<PlayerHarpoonOnline>();
  ASSERT_TRUE(harpoons.ServerAddHarpoon("steel", 5));
  ASSERT_TRUE(harpoons.ServerSelectHarpoon("steel"));
  MonsterIdentityOnline& turtle = AddMonster({50, 40});
  harpoons.ServerFireAt(turtle);
  EXPECT_EQ(turtle.EffectiveRemainingHp(), 2000) << "claimed while it flies";
  EXPECT_EQ(turtle.currentHp, 5000);
  Run(1);
  EXPECT_EQ(turtle.currentHp, 2000);
  EXPECT_EQ(turtle.pendingDamage, 0);
  Run(4);
  EXPECT_EQ(Count<Enemy>(), 0u);
  EXPECT_FALSE(harpoons.autoFiring);
  EXPECT_EQ(harpoons.GetCount("steel"), 3);
  EXPECT_EQ(GoldOf(ali), 10'000);
  EXPECT_EQ(ali.Get<PlayerItemInventoryOnline>()->GetItemAmount("powder"), 3) << "the only row, by weight";
}

TEST_F(Fight, AHarpoonInTheAirGivesNobodyAwayWhoHidesMeanwhile) {
  Content().harpoons.Add({.harpoonId = "steel", .damage = 10, .cooldownSeconds = 2});
  Object& ali = AddCaptain({40, 40});
  auto& harpoons = *ali.Get<PlayerHarpoonOnline>();
  auto& stealth = *ali.Get<PlayerStealthOnline>();
  harpoons.ServerAddHarpoon("steel", 5);
  harpoons.ServerSelectHarpoon("steel");
  MonsterIdentityOnline& turtle = AddMonster({50, 40});
  harpoons.ServerFireAt(turtle);
  stealth.ServerHide(3600);
  Run(3);
  EXPECT_EQ(turtle.currentHp, 4990);
  EXPECT_TRUE(stealth.invisibleActive);
  harpoons.ServerFireAt(turtle);
  Run(1);
  EXPECT_EQ(turtle.currentHp, 4980);
  EXPECT_FALSE(stealth.invisibleActive);
}

TEST_F(Fight, HarpoonsStopWithTheirShip) {
  Content().harpoons.Add({.harpoonId = "steel", .damage = 10});
  Object& ali = AddCaptain({40, 40});
  auto& harpoons = *ali.Get<PlayerHarpoonOnline>();
  harpoons.ServerAddHarpoon("steel", 5);
  harpoons.ServerSelectHarpoon("steel");
  MonsterIdentityOnline &near = AddMonster({50, 40}), &far = AddMonster({70, 40});
  harpoons.ServerFireAt(far);
  EXPECT_FALSE(harpoons.autoFiring);
  harpoons.ServerFireAt(near);
  EXPECT_TRUE(harpoons.autoFiring);
  ali.Get<PlayerStatsOnline>()->ServerTakeDamage(5000);
  EXPECT_FALSE(harpoons.autoFiring);
  ali.Destroy();
  EXPECT_EQ(near.pendingDamage, 0) << "nobody waits for a shot that never lands";
}

}  // namespace
