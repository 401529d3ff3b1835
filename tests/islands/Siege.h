// An island on map 4/1 with its towers in a row along the shore, and captains who have guilds.
#pragma once

#include <gmock/gmock.h>

#include "common/windows/ServerNotice.h"
#include "game/islands/IslandManager.h"
#include "game/islands/IslandTowerIdentity.h"
#include "game/social/GuildManagerOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "social/Company.h"

struct Siege : Company {
  static constexpr int32_t kIsland = 3, kTowerHp = 8000, kCan = 8;
  std::map<Program*, std::vector<std::string>> read;  // the notices of each captain

  explicit Siege(Path serverData = {}) : Company(std::move(serverData), DrawCharts) {
    for (Program* client : {ali, veli}) Read(*client);
    world.Run(2s);  // the towers stand
  }
  static void DrawCharts(Catalogues& content) {
    content.islands = Catalogue<IslandPlacement>(content.islands.File());
    IslandShape shape{.name = "bar", .outline = {{0, 3}, {0.1f, 3}, {0, 3.1f}}, .towers = {}};
    for (int tower = 0; tower < IslandManager::SlotCount; ++tower)
      shape.towers.push_back({static_cast<float>(tower) * 0.1f, 0});
    content.islandShapes.Add(shape);
    content.islands.Add({.islandId = kIsland, .mapNumber = 4, .shape = "bar", .at = {60, 50}, .radius = 10});
    content.towers.Add({.towerName = "Leviathan",
                        .maxHp = kTowerHp,
                        .damage = 80,
                        .reloadTime = 4,
                        .goldCost = 500,
                        .pearlCost = 5});
    content.towers.Add({.towerTier = 1,
                        .towerName = "Hydra",
                        .maxHp = 9000,
                        .damage = 90,
                        .reloadTime = 4,
                        .goldCost = 800,
                        .pearlCost = 8,
                        .buildMinutes = 30});
  }
  void Read(Program& client) {
    In(client, [&] {
      Network::Current().OnMessageFromServer<ServerNotice>(
          [this, &client](const ServerNotice& each) { read[&client].push_back(each.text); });
    });
  }

  IslandManager& Islands() { return *world.server().scene.First<IslandManager>(); }
  std::vector<IslandTowerIdentity*> Towers() {
    return In(world.server(), [&] { return Islands().SpawnedTowers(kIsland); });
  }
  void Found(int32_t account, const std::string& name, const std::string& tag) {
    In(world.server(), [&] {
      const auto founder = PlayerGuildOnline::ServerMemberNow(Ship(account));
      ASSERT_EQ(GuildManagerOnline::Instance()->ServerCreateGuild(founder, name, tag), "");
    });
  }
  int32_t GuildOf(int32_t account) { return Of<PlayerGuildOnline>(account).guildId; }
  // How much that was. Nobody's hits have account 0.
  int32_t Hit(IslandTowerIdentity& tower, int32_t account, int32_t damage = kTowerHp) {
    return In(world.server(), [&] {
      return tower.ServerTakeDamage(damage, account > 0 ? &Stats(account).identity() : nullptr);
    });
  }
};
