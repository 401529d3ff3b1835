// Two captains within reach of each other on a map where captains fight, with guns that always do the same.
#pragma once

#include <gtest/gtest.h>

#include "base/Random.h"
#include "common/content/Catalogues.h"
#include "common/maps/ShipMovement.h"
#include "common/operators/ConnectionIp.h"
#include "game/combat/PlayerAmmoInventoryOnline.h"
#include "game/combat/PlayerCombatOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "support/CaptainWorld.h"

// Every draw gives the same.
struct LoadedDice : Random {
  double value = 1;
  double Draw() override { return value; }
};

struct Fight : testing::Test {
  static constexpr int32_t kAli = 5, kVeli = 6;
  static constexpr Vec2 kMiddle = {66, 198};  // of map 3/1

  CaptainWorld world;
  Program* ali = nullptr;
  Program* veli = nullptr;

  static void FillTables(Catalogues& content) {
    content.playerShip->maxHp = 1000;
    content.playerShip->startingAmmo = {{"iron", 1000}};
    content.ammunition.Add({.ammoId = "iron", .damagePerCannon = 20});
    content.cannons.Add({.cannonId = "gun", .hitChancePercent = 100, .range = 12, .reloadSeconds = 5});
  }

  // On the data that another server has left, or on none, and with `more` in the tables.
  explicit Fight(Path serverData = {}, const CaptainWorld::Tables& more = CaptainWorld::NothingElse)
      : world(
            [more](Catalogues& content) {
              FillTables(content);
              more(content);
            },
            std::move(serverData)) {
    In(world.server(), [] {
      ConnectionIp::TestOverride.Get() = [](int account) { return "10.0.0." + std::to_string(account); };
    });
    ali = &world.Arrive(kAli, "Ali");
    veli = &world.Arrive(kVeli, "Veli");
    world.Run(3s);
    for (const int32_t account : {kAli, kVeli}) Arm(account, 10);
    Place(kAli, 3, kMiddle);
    Place(kVeli, 3, kMiddle + Vec2(5, 0));
    In(world.server(), [] { Program::Current().random = std::make_unique<LoadedDice>(); });
    world.Run(100ms);
  }

  Object& Ship(int32_t account) { return world.ShipOf(account)->object(); }
  template <class T>
  T& Of(int32_t account) {
    return *Ship(account).Get<T>();
  }
  PlayerStatsOnline& Stats(int32_t account) { return Of<PlayerStatsOnline>(account); }
  PlayerCombatOnline& Guns(int32_t account) { return Of<PlayerCombatOnline>(account); }
  int32_t AmmoOf(int32_t account) { return Of<PlayerAmmoInventoryOnline>(account).GetAmmoAmount("iron"); }

  void Arm(int32_t account, int32_t cannons) {
    In(world.server(), [&] {
      auto& equipped = Of<PlayerCannonInventoryOnline>(account).equippedCannons;
      equipped.Clear();
      equipped.Set("gun", cannons);
    });
  }
  // The only skill of his castles.
  void Fortify(int32_t account, CastleStat stat, float value) {
    In(world.server(), [&] {
      Content().castles->skills = {{.stat = stat, .values = {value}}};
      Content().castles->activationCost = 0;
      auto& castles = Of<PlayerCastleOnline>(account);
      castles.ServerRemove(0);
      castles.skillLevels.Clear();
      castles.skillLevels.Add(1);
      castles.slotLevels.Set(0, 1);
      EXPECT_EQ(castles.ServerActivate(0, 0), "CASTLE_OK_ACTIVATE");
    });
  }
  void Place(int32_t account, int32_t map, Vec2 place) {
    In(world.server(), [&] { Of<ShipMovement>(account).ServerPlaceOnMap(map, 1, place); });
  }
  // As that captain's client would, or a changed one.
  void Attack(Program& client, int32_t target) { Attack(client, Stats(target)); }
  void Attack(Program& client, const Combatant& target) {
    const NetworkRef aim = NetworkRef::To(target);
    In(client, [&] {
      auto* guns = Network::Current().localPlayer()->object().Get<PlayerCombatOnline>();
      guns->ToServer<&PlayerCombatOnline::CmdStartAutoAttack>(aim);
    });
  }
};
