#include "game/sea/effects/BattleFx.h"

#include <gtest/gtest.h>

#include "base/Format.h"
#include "common/content/Catalogues.h"
#include "common/maps/ShipNetworkSync.h"
#include "engine/Scene.h"
#include "engine/TestProgram.h"
#include "engine/Workers.h"
#include "game/sea/effects/BombShellFx.h"
#include "game/sea/effects/Particles.h"
#include "game/sea/effects/ProjectileVisuals.h"
#include "game/sea/ships/DragonModelView.h"
#include "game/sea/ships/ScoutRangeRings.h"
#include "game/sea/ships/ShipGlowTrailFx.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "net/NetworkIdentity.h"
#include "render/Camera.h"
#include "render/ModelShot.h"
#include "render/Picture.h"
#include "render/SpriteRenderer.h"

namespace {

struct Hulk : Combatant {
  Kind kind() const override { return Kind::NpcShip; }
  int32_t ServerTakeDamage(int32_t, NetworkIdentity*) override { return 0; }
};

struct BattleFxTest : testing::Test {
  Program program{
      {.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "build/art", Path(CORVANE_SOURCE_DIR) / "content"}}};
  Object& sea = program.scene.Add("BattleFx");
  BattleFx& battle = sea.Add<BattleFx>();
  const Particles& particles = *sea.Get<Particles>();

  BattleFxTest() { program.clock.TurnByHand(FromUnixSeconds(0)); }
  Hulk& AddHulk() {
    Object& ship = program.scene.Build("Ship", [](Object& object) {
      object.Add<NetworkIdentity>();
      object.Add<Hulk>();
      object.Add<SpriteRenderer>();
    });
    return *ship.Get<Hulk>();
  }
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

TEST_F(BattleFxTest, AVolleyFliesBurstsAndIsGone) {
  Hulk& shooter = AddHulk();
  const auto& shots = *sea.Get<ProjectileVisuals>();
  shooter.RpcShot({.targetPlace = {6, 0}, .flightSeconds = 0.8f, .weapon = Combatant::Weapon::Broadside});
  Run(0.5f);
  EXPECT_EQ(shots.Describe(), "8 in the air");
  shooter.object().Destroy();  // they fly on
  Run(1);
  EXPECT_EQ(shots.Describe(), "0 in the air");
  EXPECT_GT(particles.Count(), 10) << "splinters and smoke";
  Run(3);
  EXPECT_EQ(particles.Count(), 0);
}

TEST_F(BattleFxTest, EveryShellHasItsPicture) {
  const auto isPainted = [](const ShotLook& look) {
    return !look.shell || Sprites::Exists(Format("Effects/shells#{0}0", look.shell));
  };
  for (const AmmoDefinition& ammo : Content().ammunition)
    EXPECT_TRUE(isPainted(ShotLook::Of(&ammo, 0))) << ammo.ammoId;
  for (const char* powder : {"EXPLOSIVE_BALL", "patlayan"}) {
    const AmmoDefinition ball{.ammoId = powder, .render3DCannonball = true};
    EXPECT_STREQ(ShotLook::Of(&ball, 0).shell, "Explosive");
  }
  for (int style = 0; style <= static_cast<int>(BombShellStyle::Ice); ++style)
    EXPECT_TRUE(isPainted(BombShellFx::Look(static_cast<BombShellStyle>(style)))) << style;
  for (const HarpoonDefinition& harpoon : Content().harpoons)
    EXPECT_EQ(ShotLook::OfHarpoon(harpoon.harpoonId).shell, harpoon.harpoonId);
  EXPECT_TRUE(isPainted(ShotLook::OfItem("hell_fire")));
}

TEST_F(BattleFxTest, AmmunitionMayBringItsOwnPictures) {
  Content().ammunition.Add({.ammoId = "pearls",
                            .projectileFrames = {"Icons/a", "Icons/b"},
                            .hitEffectFrames = {"Icons/c"},
                            .hitEffectFps = 4});
  Hulk& shooter = AddHulk();
  shooter.RpcShot({.targetPlace = {6, 0},
                   .ammoId = "pearls",
                   .flightSeconds = 0.5f,
                   .weapon = Combatant::Weapon::Broadside});
  Run(0.6f);
  EXPECT_TRUE(program.scene.FindByName("FlipBook")) << "one for the whole volley";
  Run(1);
  EXPECT_FALSE(program.scene.FindByName("FlipBook"));
}

TEST_F(BattleFxTest, AThrownItemTrailsTheSmokeThatItsDesignerGaveIt) {
  Content().items.Add({.itemId = "bottle",
                       .isProjectileItem = true,
                       .smokeTrailSprite = "Icons/a",
                       .smokeTrailTime = 5,
                       .tipGlowSprite = "Icons/b"});
  AddHulk().RpcShot(
      {.targetPlace = {6, 0}, .ammoId = "bottle", .flightSeconds = 1, .weapon = Combatant::Weapon::Thrown});
  Run(4);
  EXPECT_GT(particles.Count(), 20) << "it still hangs in the air";
  Run(3);
  EXPECT_EQ(particles.Count(), 0);
}

TEST_F(BattleFxTest, AnArmOfTheKrakenStrikesAndSinks) {
  Hulk& kraken = AddHulk();
  kraken.RpcShot({.targetPlace = {5, 0}, .flightSeconds = 0.8f, .weapon = Combatant::Weapon::Tentacle});
  Run(0.9f);
  EXPECT_TRUE(program.scene.FindByName("KrakenSlam"));
  EXPECT_GT(particles.Count(), 20) << "it splashes";
  Run(3);
  EXPECT_FALSE(program.scene.FindByName("KrakenSlam"));
}

TEST_F(BattleFxTest, ADragonTurnsToItsTargetAndBreathesFireOnIt) {
  constexpr const char* kLook = "Ships/npc_50";
  program.scene.Add("Main Camera").Add<Camera>();
  Hulk& hulk = AddHulk();
  hulk.object().Add<ShipNetworkSync>().dir = Vec2{-1, 0};
  hulk.object().Add<ShipSpriteController>(kLook);
  auto& dragon = hulk.object().Add<DragonModelView>();
  while (!Models::Load(Format("Models3D/{0}", kLook))) program.workers.Run([] {}).Wait();
  const auto look = [&] {
    Run(0.1f);
    Picture::Current().list();
    for (const ModelShot& shot : ModelShots::Current()) *shot.isPainted = true;
  };
  EXPECT_FALSE(dragon.Breathe({0, -10})) << "nobody sees it yet";
  look();
  const auto mouth = dragon.Breathe({0, -10});
  ASSERT_TRUE(mouth);
  EXPECT_LT(mouth->water.y, -1.5f);
  EXPECT_NEAR(mouth->water.x, 0, 0.6f);
  EXPECT_GT(mouth->height, 1);
  Run(0.3f);
  EXPECT_GT(particles.Count(), 20) << "fire";
  Run(2);
  EXPECT_EQ(particles.Count(), 0);
}

TEST_F(BattleFxTest, ADamagedShipBurnsUntilItIsRepairedOrGone) {
  Hulk& hulk = AddHulk();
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
  hulk.object().Destroy();
  Run(3);
  EXPECT_EQ(particles.Count(), 0);
}

TEST(ScoutRangeRings, HitPointsAreCutOffAndNeverRoundedUp) {
  constexpr std::pair<int32_t, const char*> kCases[] = {{0, "0"},
                                                        {999, "999"},
                                                        {1000, "1K"},
                                                        {15'950, "15.9K"},
                                                        {150'999, "150K"},
                                                        {1'050'000, "1.05M"},
                                                        {1'150'000, "1.15M"},
                                                        {1'999'999, "1.99M"},
                                                        {12'345'678, "12.3M"},
                                                        {123'456'789, "123M"}};
  for (const auto& [hp, text] : kCases) EXPECT_EQ(ScoutRangeRings::FormatHp(hp), text);
}

TEST(ShipGlowTrailFx, TakesTheBoldestColourThatIsNotWood) {
  const auto paint = [](int wood, int sails) {
    std::vector<uint8_t> pixels;
    for (int i = 0; i < wood; ++i) pixels.insert(pixels.end(), {150, 90, 40, 255});
    for (int i = 0; i < sails; ++i) pixels.insert(pixels.end(), {30, 60, 160, 255});
    return ShipGlowTrailFx::BoldestColor(pixels);
  };
  const Color blue = paint(900, 100), gold = paint(900, 0);
  EXPECT_EQ(blue.b, 1);
  EXPECT_LT(blue.r, 0.4f);
  EXPECT_EQ(gold, (Color{1, 0.78f, 0.3f, 1}));
}

}  // namespace
