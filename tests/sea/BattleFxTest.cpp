#include "game/sea/BattleFx.h"

#include <gtest/gtest.h>

#include "engine/Scene.h"
#include "engine/TestProgram.h"
#include "game/sea/Particles.h"
#include "net/NetworkIdentity.h"
#include "render/SpriteRenderer.h"

namespace {

struct Hulk : Combatant {
  Kind kind() const override { return Kind::NpcShip; }
  int32_t ServerTakeDamage(int32_t, NetworkIdentity*) override { return 0; }
};

struct BattleFxTest : testing::Test {
  Program program{{.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "build/art"}}};
  Object& sea = program.scene.Add("BattleFx");
  BattleFx& battle = sea.Add<BattleFx>();
  const Particles& particles = *sea.Get<Particles>();

  BattleFxTest() { program.clock.TurnByHand(FromUnixSeconds(0)); }
  void Run(float seconds) {
    for (float passed = 0; passed < seconds; passed += 0.05f) {
      program.clock.Advance(0.05);
      program.RunFrame();
    }
  }
};

TEST_F(BattleFxTest, ParticlesStartTogetherAndEndWithTheirLife) {
  auto& own = program.scene.Add("Particles").Add<Particles>();
  own.Emit({.life = {0.5f}}, {}, 12);
  own.Emit({.life = {0.5f}}, {}, 3, {.delay = 0.4f});
  EXPECT_EQ(own.Count(), 15);
  Run(0.6f);
  EXPECT_EQ(own.Count(), 3) << "life begins after the delay";
  Run(0.5f);
  EXPECT_EQ(own.Count(), 0);
}

TEST_F(BattleFxTest, AnArmOfTheKrakenStrikesAndSinks) {
  Hulk& kraken = *program.scene
                      .Build("Kraken",
                             [](Object& object) {
                               object.Add<NetworkIdentity>();
                               object.Add<Hulk>();
                             })
                      .Get<Hulk>();
  kraken.RpcShot({.targetPlace = {5, 0}, .flightSeconds = 0.8f, .weapon = Combatant::Weapon::Tentacle});
  Run(0.9f);
  EXPECT_TRUE(program.scene.FindByName("KrakenSlam"));
  EXPECT_GT(particles.Count(), 20) << "it splashes";
  Run(3);
  EXPECT_FALSE(program.scene.FindByName("KrakenSlam"));
}

TEST_F(BattleFxTest, ADamagedShipBurnsUntilItIsRepairedOrGone) {
  Object& ship = program.scene.Build("Ship", [](Object& object) {
    object.Add<NetworkIdentity>();
    object.Add<Hulk>();
    object.Add<SpriteRenderer>();
  });
  auto& hulk = *ship.Get<Hulk>();
  const auto burning = [&](int32_t hp) {
    hulk.currentHp = hp;
    Run(3);
    return particles.Count();
  };
  EXPECT_EQ(burning(1000), 0);
  const size_t little = burning(600);
  EXPECT_GT(little, 0);
  EXPECT_GT(burning(100), 2 * little);
  EXPECT_EQ(burning(0), 0) << "what has sunk burns no more";
  EXPECT_GT(burning(100), 0);
  ship.Destroy();
  Run(3);
  EXPECT_EQ(particles.Count(), 0);
}

}  // namespace
