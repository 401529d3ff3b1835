#include "Fight.h"
#include "common/maps/MapLocationOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/combat/ShipSkinBonusManager.h"

namespace {

// Takes what comes.
struct Hulk : Combatant {
  Kind its = Kind::NpcShip;
  Kind kind() const override { return its; }
  int32_t ServerTakeDamage(int32_t amount, NetworkIdentity*) override {
    const int32_t lost = std::min(amount, currentHp.Get());
    currentHp = currentHp - lost;
    return lost;
  }
};

struct Factors {
  std::string_view what;
  int32_t damage;  // of a volley of 7 guns with 15 each, 105 altogether
  Combatant::Kind target = Combatant::Kind::Tower;
  double dice = 1;
  int32_t hitPercent = 100;
  float ammoAgainstNpcs = 1;
  bool hasGunner = false, isCritical = false;
  ShipSkinDefinition attackersSkin = {}, victimsSkin = {};
};

}  // namespace

TEST_F(Fight, WhatWasFiredAtAWreckMissesTheShipThatComesBack) {
  Attack(*ali, kVeli);
  world.Run(200ms);
  ASSERT_GT(Stats(kVeli).pendingDamage, 0);
  const int64_t xp = Stats(kAli).totalXp;
  In(world.server(), [&] {
    Stats(kVeli).ServerTakeDamage(1000, nullptr);
    Stats(kVeli).CmdRequestRespawn();
  });
  EXPECT_FALSE(Stats(kVeli).IsDoomed());
  world.Run(3s);
  EXPECT_EQ(Stats(kVeli).currentHp, 100);
  EXPECT_EQ(Stats(kVeli).pendingDamage, 0);
  EXPECT_EQ(Stats(kAli).totalXp, xp);
}

// Each factor is rounded, halves to even, before the next one.
TEST_F(Fight, SettlesTheDamageFactorByFactor) {
  using enum Combatant::Kind;
  const Factors cases[] = {
      {"the best roll", 105},
      {"the worst roll: 94 % of 105 is 99", 99, Tower, 0},
      {"half of it hits: 52.5 is 52", 52, Tower, 1, 50},
      {"a gunner's 5 %", 110, Tower, 1, 100, 1, true},
      {"a critical hit: 131.25", 131, Tower, 1, 100, 1, false, true},
      {"gunner 110, half of it 55, critical 68.75", 69, Tower, 1, 50, 1, true, true},
      {"skins do nothing to towers", 105, Tower, 1, 100, 1.5f, false, false, {.bonusNpcDamagePercent = 10}},
      {"ammunition against NPCs 157.5 is 158, skin 173.8",
       174,
       NpcShip,
       1,
       100,
       1.5f,
       false,
       false,
       {.bonusNpcDamagePercent = 10, .bonusPlayerDamagePercent = 50}},
      {"against a captain 115.5 is 116, whose skin leaves 104.4",
       104,
       CaptainsShip,
       1,
       100,
       1.5f,
       false,
       false,
       {.bonusNpcDamagePercent = 50, .bonusPlayerDamagePercent = 10},
       {.bonusDamageReductionPercent = 10}},
  };
  const auto prepare = [](Program& program) {
    In(program, [&] {
      program.scene.RegisterTemplate("Hulk", [](Object& object) {
        object.Add<NetworkIdentity>();
        object.Add<Hulk>();
        object.Add<MapLocationOnline>();
      });
    });
  };
  for (Program* program : {&world.server(), ali, veli}) prepare(*program);
  Hulk& hulk = *In(world.server(), [&] {
    Object& object = world.server().scene.Instantiate("Hulk", Vec3(kMiddle));
    Network::Current().Spawn(object);
    object.Get<MapLocationOnline>()->ServerSetMap(3, 1);
    return object.Get<Hulk>();
  });
  Arm(kAli, 7);
  world.Run(100ms);

  for (const Factors& each : cases) {
    Combatant* target = each.target == CaptainsShip ? static_cast<Combatant*>(&Stats(kVeli)) : &hulk;
    In(world.server(), [&] {
      AmmoDefinition& ammo = *Content().ammunition.Find("iron");
      ammo.damagePerCannon = 15;
      ammo.npcDamageMultiplier = each.ammoAgainstNpcs;
      Content().cannons.Find("gun")->hitChancePercent = each.hitPercent;
      hulk.its = each.target;
      hulk.currentHp = 1000;
      Stats(kVeli).currentHp = 1000;
      Of<PlayerTimedBuffOnline>(kAli).hasGunnerSupport = each.hasGunner;
      Of<ShipSkinBonusManager>(kAli).ServerApplySkinBonus(&each.attackersSkin);
      Of<ShipSkinBonusManager>(kVeli).ServerApplySkinBonus(&each.victimsSkin);
      Guns(kAli).critChance = each.isCritical ? 2.0f : -1.0f;
      Guns(kAli).nextFireTime = 0;
      static_cast<LoadedDice&>(*Program::Current().random).value = each.dice;
    });
    In(*ali, [&] {
      auto* guns = Network::Current().localPlayer()->object().Get<PlayerCombatOnline>();
      guns->ToServer<&PlayerCombatOnline::CmdStartAutoAttack>(NetworkRef{target->netId()});
    });
    world.Run(200ms);
    In(world.server(), [&] { Guns(kAli).ServerForceStopAttack(); });
    EXPECT_EQ(target->pendingDamage, each.damage) << each.what;
    world.Run(2s);
    EXPECT_EQ(1000 - target->currentHp, each.damage) << each.what;
  }
}
