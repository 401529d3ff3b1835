// A server's sea with some kinds of enemies, and captains' ships that nobody steers.
#pragma once

#include <gtest/gtest.h>

#include "base/Random.h"
#include "common/content/Catalogues.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "common/saving/ShipAccount.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerOfflineKeeper.h"
#include "game/combat/PlayerHarpoonOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/npc/MonsterSpawner.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/NpcSpawner.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "net/MemoryTransport.h"
#include "net/Network.h"

// In place of a sign-in.
class Account : public Component, public GuardsSaves {
 public:
  explicit Account(int32_t id) : id_(id) {}
  int32_t WritableAccount() const override { return id_; }

 private:
  int32_t id_;
};

class EnemySea : public testing::Test {
 protected:
  EnemySea() {
    program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
    program.random = std::make_unique<Random>(7);
    Catalogues& content = Content();
    content.playerShip->maxHp = 1000;
    content.npcs.Add({.templateName = "Pirate", .npcName = "Pirate", .npcType = 1, .maxHp = 1000});
    content.npcs.Add({.templateName = "Admiral",
                      .npcName = "Admiral",
                      .npcType = 2,
                      .maxHp = 5000,
                      .useDamageShareReward = true});
    content.monsters.Add({.monsterName = "Turtle"});
    Network::Current().StartServer(wires.Listen());
    program.scene.Build("Bonus sea", [](Object& sea) {
      sea.SetPosition({-300, 0});
      sea.Add<OnlineSeaMap>().mapNumber = 21;
    });
    program.scene.Add("Grid").Add<MapGridLayout>();
    RegisterEnemies(program.scene);
  }

  Object& AddCaptain(Vec2 place) {
    Object& ship = program.scene.Build("Captain", [&](Object& built) {
      built.SetPosition(place);
      built.Add<NetworkIdentity>();
      built.Add<Account>(++captains_);
      built.Add<PlayerStatsOnline>();
      built.Add<PlayerWalletOnline>();
      built.Add<PlayerItemInventoryOnline>();
      built.Add<PlayerStealthOnline>();
      built.Add<PlayerHarpoonOnline>();
      built.Add<PlayerBonusMapOnline>();
      built.Add<PlayerOfflineKeeper>();
      built.Add<MapLocationOnline>();
      built.Add<ShipNetworkSync>();
      built.Add<ShipMovement>();
    });
    Network::Current().Spawn(ship);
    ship.Get<MapLocationOnline>()->ServerSetMap(1, 1);
    return ship;
  }
  NpcIdentityOnline& AddNpc(std::string_view name, Vec2 place) {
    auto& npc = MakeNpcShip(program.scene, *Content().npcs.Find(name), place);
    return Launch(npc);
  }
  MonsterIdentityOnline& AddMonster(Vec2 place) {
    return Launch(MakeSeaMonster(program.scene, Content().monsters[0], place));
  }
  template <class Spawner>
  Spawner& AddSpawner(const std::function<void(Spawner&)>& prepare = {}) {
    auto& spawner = program.scene.Add("Spawner").Add<Spawner>();
    if (prepare) prepare(spawner);
    return spawner;
  }
  void Run(double seconds) {
    for (double time = 0; time < seconds - 1e-6; time += 0.05) {
      program.clock.Advance(0.05);
      program.RunFrame();
    }
  }
  template <class T>
  size_t Count() {
    return program.scene.All<T>().size();
  }

  Program program{{.showsInterface = false}};
  Program::Use use{program};
  MemoryNetwork wires;

 private:
  int32_t captains_ = 0;
  template <class T>
  static T& Launch(T& enemy) {
    enemy.object().template Get<MapLocationOnline>()->mapNumber = 1;
    enemy.object().template Get<MapLocationOnline>()->mapLayer = 1;
    Network::Current().Spawn(enemy.object());
    return enemy;
  }
};
