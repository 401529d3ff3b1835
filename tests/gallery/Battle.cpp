// Shots of every kind in a row of their own, at five moments from the gun to the smoke after the hit.
#include "base/Format.h"
#include "common/content/Catalogues.h"
#include "common/maps/ShipNetworkSync.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "gallery/Pages.h"
#include "game/sea/effects/BattleFx.h"
#include "game/sea/ships/DragonModelView.h"
#include "game/sea/ships/ShipSpriteController.h"
#include "game/sea/ships/StaticModelView.h"
#include "game/sea/water/SeaLife.h"
#include "game/sea/water/SeaWaterStyle.h"
#include "render/SpriteRenderer.h"

namespace {

constexpr int kMoments = 5;
constexpr float kFlight = 0.8f;
// With a flight of 0.8 seconds the first two moments show the shot under way; the others come 0.1,
// 0.4 and 1 second after it lands.
constexpr float kSeconds[kMoments] = {0.2f, 0.55f, 0.9f, 1.2f, 1.8f};  // since the shot
// From the shooter to its target. It must stay well below the 10.6 between columns, or a target
// would lie on the next shooter.
constexpr Vec2 kAway = {5.5f, 0.6f};

// A ship that acts by a timer instead of a captain. It takes no damage, so the hit points that a
// page gives it stay as they are.
struct Ship : Combatant {
  Kind kind() const override { return Kind::NpcShip; }
  int32_t ServerTakeDamage(int32_t, NetworkIdentity*) override { return 0; }

  Shot shot;
  // At zero or below the timer never goes off, so a ship left at -1 is only a target.
  float fires = -1;       // in seconds
  // So long that a ship acts once, unless a page sets a shorter time.
  float reload = 10'000;  // and again each so many
  float turns = 0;        // degrees a second
  // A plain function pointer, so what is put here can capture nothing and works on the ship it is
  // given.
  void (*act)(Ship&) = [](Ship& ship) { ship.RpcShot(ship.shot); };
  void OnFrame() override {
    auto& looks = *Sibling<ShipNetworkSync>();
    if (turns != 0) looks.dir = Rotate(looks.dir, turns * Clock::Current().FrameStep());
    const float before = std::exchange(fires, fires - Clock::Current().FrameStep());
    // Acts only in the frame in which the timer passes zero. From 0.01 with a step of 0.016 it
    // falls to -0.006 and the ship acts; adding a reload of 3 gives 2.994, so the lateness is not
    // carried into the next shots.
    if (before <= 0 || fires > 0) return;
    act(*this);
    fires += reload;
  }
};

// Ship::OnFrame looks up the ShipNetworkSync beside it without a check, so the two must be added
// together. The scene owns the ship that is handed back.
Ship& AddShip(Scene& scene, Vec2 place, const char* look, Vec2 bow) {
  Object& object = scene.Build("Ship", [&](Object& made) {
    made.SetPosition(place);
    made.Add<NetworkIdentity>();
    made.Add<Ship>();
    made.Add<ShipNetworkSync>().dir = bow;
    made.Add<ShipSpriteController>(look);
  });
  return *object.Get<Ship>();
}

std::vector<std::string> Ammunition() {
  std::vector<std::string> kinds;
  for (const AmmoDefinition& ammo : Content().ammunition) kinds.push_back(ammo.ammoId);
  return kinds;
}

void ShowShots(Scene& scene, const std::vector<std::string>& kinds, Combatant::Weapon weapon) {
  ShowWater(scene);
  scene.Add("BattleFx").Add<BattleFx>();
  float row = 0;
  for (const std::string& kind : kinds) {
    for (int moment = 0; moment < kMoments; ++moment) {
      // Columns run from -24.5 to 17.9, and the last target lies at 23.4. Each kind takes a row,
      // 4.1 below the one before.
      const Vec2 place = {-24.5f + 10.6f * static_cast<float>(moment), 19.5f - row * 4.1f};
      AddShip(scene, place + kAway, "Ships/npc_3", {-1, -1});
      Ship& shooter = AddShip(scene, place, "Ships/skin_3", {1, -1});
      shooter.shot = {
          .targetPlace = place + kAway, .ammoId = kind, .flightSeconds = kFlight, .weapon = weapon};
      // All shots are timed for a look at second 2: one fired at 1.8 is then 0.2 seconds old, one
      // fired at 0.2 is 1.8 seconds old.
      shooter.fires = 2 - kSeconds[moment];
    }
    ++row;
  }
}

}  // namespace

void ShowBattle(Scene& scene) {
  ShowShots(scene, Ammunition(), Combatant::Weapon::Broadside);
}

void ShowThrown(Scene& scene) {
  // Both go into the catalogue before ShowShots sends them off by name. The bottle has neither
  // trail nor glow, the flare has both.
  Content().items.Add({.itemId = "bottle", .isProjectileItem = true});
  Content().items.Add({.itemId = "flare",
                       .isProjectileItem = true,
                       .smokeTrailSprite = "ShipFx/Smoke",
                       .smokeTrailColor = {0.6f, 1, 0.5f, 0.6f},
                       .tipGlowSprite = "HudV2/Combat/soft_circle",
                       .tipGlowColor = {0.6f, 1, 0.4f, 0.9f}});
  std::vector<std::string> kinds = {"hell_fire", "riders_fire", "bottle", "flare"};
  for (const HarpoonDefinition& harpoon : Content().harpoons) kinds.push_back(harpoon.harpoonId);
  ShowShots(scene, kinds, Combatant::Weapon::Thrown);
}

// Tenth of a second by tenth: a ship blows up, one is hit, one fires a broadside, and balls strike the water.
void ShowMoments(Scene& scene) {
  ShowWater(scene);
  scene.Add("BattleFx").Add<BattleFx>();
  // At second 2 the first column is 0.05 seconds past its event and the tenth 0.95.
  constexpr float kSinceThen = 0.05f, kApart = 0.1f;
  for (int moment = 0; moment < 10; ++moment) {
    const auto number = static_cast<float>(moment);
    for (int row = 0; row < 4; ++row) {
      const Vec2 place = {-24 + 5.2f * number, 15 - 10 * static_cast<float>(row)};
      Ship& ship = AddShip(scene, place, "Ships/skin_3", {1, -1});
      ship.fires = 2 - kSinceThen - kApart * number;
      // Five seconds outlast the 0.95 that are shown, so the broadside in the third row never
      // lands in the picture.
      ship.shot = {.targetPlace = place + Vec2{2.6f, 0}, .ammoId = "iron_shot", .flightSeconds = 5};
      // The first two rows replace the act and leave the shot unused; the other two keep the
      // default, which fires it.
      if (row == 0) ship.act = [](Ship& one) { one.RpcPlayExplosion(); };
      if (row == 1) ship.act = [](Ship& one) { one.RpcPlayHit(); };
      if (row == 2) ship.shot.weapon = Combatant::Weapon::Broadside;
      // Lands just as the first column is seen. The target lies halfway to the next ship, on open
      // water.
      if (row == 3) ship.shot.flightSeconds = 0.05f;
    }
  }
}

// Thirty ships that fight each other with all there is, half of them on fire.
void ShowFight(Scene& scene) {
  ShowWater(scene);
  scene.Add("BattleFx").Add<BattleFx>();
  const std::vector<std::string> kinds = Ammunition();
  for (int i = 0; i < 30; ++i) {
    const auto column = static_cast<float>(i % 6), row = static_cast<float>(i / 6);
    // Six columns and five rows, set askew: each row moves one to the right, and each column one
    // up.
    const Vec2 place = {-21 + 8.4f * column + row, 17 - 8.5f * row + column};
    Ship& ship = AddShip(scene, place, i % 2 == 0 ? "Ships/skin_3" : "Ships/npc_3", {-1, -1});
    // From 1000 down to 130 for the last ship.
    ship.currentHp = 1000 - 30 * i;
    // Neighbours fire at each other: ship 0 at (-21, 17) aims at (-12.6, 18), where ship 1 lies,
    // and ship 1 aims back.
    ship.shot = {.targetPlace = place + Vec2{i % 2 == 0 ? 8.4f : -8.4f, i % 2 == 0 ? 1.0f : -1.0f},
                 .ammoId = kinds[static_cast<size_t>(i) % kinds.size()],
                 .flightSeconds = kFlight,
                 .weapon = Combatant::Weapon::Broadside};
    ship.reload = 3;
    ship.turns = 15;
    // Spread from 0.1 to 3 seconds, which with a reload of 3 makes one ship fire every tenth of a
    // second. The + 1 matters: at 0 the first would never fire.
    ship.fires = 0.1f * static_cast<float>(i + 1);
  }
}

// All that swims or flies, each in motion; a dragon that breathes; chests from closed to gone.
void ShowBeasts(Scene& scene) {
  ShowWater(scene);
  scene.Add("BattleFx").Add<BattleFx>();
  const Vec2 headings[] = {{1, -1}, {-1, -0.3f}, {0.2f, 1}, {1, 0.1f}};
  // Seen at second 2, the four breaths are 0.15, 0.35, 0.6 and 1 second old.
  constexpr float kBreathes[] = {1.85f, 1.65f, 1.4f, 1};
  for (int i = 0; i < 4; ++i) {
    const Vec2 place = {-19 + 12.5f * static_cast<float>(i), 13};
    Ship& dragon = AddShip(scene, place, "Ships/npc_50", headings[i]);
    dragon.object().Add<DragonModelView>();
    dragon.shot = {.targetPlace = place + headings[i] * 6,
                   .ammoId = "dragonfire",
                   .flightSeconds = kFlight,
                   .weapon = Combatant::Weapon::Cannon};
    dragon.fires = kBreathes[i];
  }
  for (int i = 0; i < 13; ++i) {
    const std::string look = i == 12 ? "Ships/npc_46" : Format("Monsters/{0}", i + 1);
    Ship& beast = AddShip(scene, {-23 + 7.5f * static_cast<float>(i % 7), i < 7 ? 1.0f : -9.0f}, look.c_str(),
                          headings[i % 4]);
    if (i % 2) beast.object().Get<ShipSpriteController>()->Show(look, true);  // wounded
  }
  for (int i = 0; i < 9; ++i) {
    scene.Build("Chest", [i](Object& chest) {
      chest.SetPosition({-20 + 5 * static_cast<float>(i), -18});
      chest.Add<SpriteRenderer>(Sprites::LoadOrStandIn(Format("Chests/chest_0{0}_closed", i % 3 + 1)), 15);
      auto& view = chest.Add<StaticModelView>();
      view.path = Format("Models3D/Chest_Live/chest_0{0}", i % 3 + 1);
      // The first three stay closed. The fourth opens at 1.87 seconds and the ninth at 1.22, so at
      // second 2 each is further on than the last. The delayed call refers to the model itself,
      // which outlives this builder.
      if (i > 2) view.After(2.0 - 0.13 * (i - 2), [&view] { view.PlayOpen(0.45f); });
    });
  }
}

// Dolphins. Each of these brings a pod at some moment of the first half minute, which swims on out of sight.
void ShowSeaLife(Scene& scene) {
  ShowWater(scene);
  SeaWaterStyle::Apply(SeaWaterStyle::DefaultStyle, true);
  scene.Add("BattleFx").Add<BattleFx>();
  for (int i = 0; i < 8; ++i) scene.Add("SeaLife").Add<SeaLife>();
}
