// What enemies cost a server, and whether a night at sea goes well for them: no ship may lie on land or
// with its hull over a beach, leave its map or stop sailing for good.
//
//   bench_enemies [minutes] [seed]
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <thread>

#include "base/Log.h"
#include "base/Random.h"
#include "common/content/Catalogues.h"
#include "common/maps/CaptainsShip.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/SeaWorld.h"
#include "common/maps/ShipMovement.h"
#include "common/maps/ShipNetworkSync.h"
#include "common/maps/WorldBlocker.h"
#include "common/maps/navigation/NavGridPrewarmer.h"
#include "common/maps/navigation/SeaNavGrids.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/npc/EnemyTemplates.h"
#include "game/npc/MonsterIdentityOnline.h"
#include "game/npc/MonsterSpawner.h"
#include "game/npc/NpcIdentityOnline.h"
#include "game/npc/NpcSpawner.h"
#include "net/MemoryTransport.h"
#include "net/Network.h"

namespace {

// A captain whom nobody shoots at.
class Lookout : public NetworkComponent, public CaptainsShip {};

double Milliseconds(Program& program, double seconds) {
  constexpr double kFrame = 1.0 / 60;
  const auto start = std::chrono::steady_clock::now();
  int frames = 0;
  for (double time = 0; time < seconds; time += kFrame, ++frames) {
    program.clock.Advance(kFrame);
    program.RunFrame();
  }
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() / frames;
}

// Bow or stern of a large ship, or the deck as it stands before what lies behind it.
bool HangsOverBeach(const Enemy& enemy) {
  constexpr float kHalfHull = 1.36f, kDeck = 0.6f;
  const Vec2 place = enemy.object().position().Flat(),
             bow = enemy.object().Get<ShipNetworkSync>()->dir->Normalized() * kHalfHull;
  const Vec2 ends[] = {place + bow, place - bow, place + Vec2{0, kDeck}};
  return std::ranges::any_of(ends, WorldBlocker::IsBlocked);
}

struct Watched {
  Vec2 place;
  double since = 0;
};

}  // namespace

int main(int argc, char** argv) {
  const int minutes = argc > 1 ? std::atoi(argv[1]) : 60;
  Program program({.resourceFolders = {Path(CORVANE_SOURCE_DIR) / "content"}, .showsInterface = false});
  const Program::Use use(program);
  program.random = std::make_unique<Random>(argc > 2 ? static_cast<uint64_t>(std::atoi(argv[2])) : 7);
  program.clock.TurnByHand(FromUnixSeconds(1'766'000'000));
  int rescues = 0;
  const LogListener listener(
      [&](LogLevel, std::string_view line) { rescues += line.starts_with("[NpcSpawner]"); });
  MemoryNetwork wires;
  Network::Current().StartServer(wires.Listen());
  Scene& scene = program.scene;
  RegisterEnemies(scene);
  BuildSeaWorld(scene, Content());
  scene.Add("NavGridPrewarmer").Add<NavGridPrewarmer>();
  Milliseconds(program, 1);
  while (SeaNavGrids::Current().PendingCount() > 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));

  const double empty = Milliseconds(program, 60);
  auto& ships = scene.Add("NpcSpawner").Add<NpcSpawner>();
  auto& monsters = scene.Add("MonsterSpawner").Add<MonsterSpawner>();
  Milliseconds(program, 1);
  std::printf("a frame of an idle server: %.4f ms, with all rosters %.4f ms\n", empty,
              Milliseconds(program, 60));

  // Somebody sees all of each map.
  ships.spawnRadius = monsters.spawnRadius = 200;
  ships.despawnRadius = monsters.despawnRadius = 220;
  for (const MapDefinition& map : *Content().maps) {
    if (MapRulesOnline::IsBonusMap(map.mapNumber)) continue;
    const Rect bounds = MapGridLayout::Instance()->GetMapBounds(map.mapNumber, map.mapLayer);
    Object& captain = scene.Build("Captain", [&](Object& ship) {
      ship.SetPosition(bounds.Center());
      ship.Add<NetworkIdentity>();
      ship.Add<MapLocationOnline>();
      ship.Add<Lookout>();
    });
    Network::Current().Spawn(captain);
    captain.Get<MapLocationOnline>()->ServerSetMap(map.mapNumber, map.mapLayer);
  }
  Milliseconds(program, 60);
  for (ShipMovement* movement : scene.All<ShipMovement>()) movement->npcWakeDistance = 1000;
  const size_t afloat = scene.All<NpcIdentityOnline>().size();
  const double full = Milliseconds(program, 60);
  std::printf("%zu ships and %zu monsters in sight: %.3f ms, %.2f us for each ship\n", afloat,
              scene.All<MonsterIdentityOnline>().size(), full,
              (full - empty) * 1000 / static_cast<double>(afloat));

  constexpr double kIdle = 180;  // seconds; the longest legs and rests are shorter
  std::map<uint64_t, Watched> watched;
  int aground = 0, beached = 0, astray = 0, idle = 0;
  for (double time = 0; time < minutes * 60.0; time += 5) {
    for (int i = 0; i < 50; ++i) {
      program.clock.Advance(0.1);
      program.RunFrame();
    }
    for (Enemy* enemy : scene.All<Enemy>()) {
      const Vec2 place = enemy->object().position().Flat();
      const auto& location = *enemy->object().Get<MapLocationOnline>();
      aground += WorldBlocker::IsBlocked(place);
      beached += HangsOverBeach(*enemy);
      astray +=
          !MapGridLayout::Instance()->GetMapBounds(location.mapNumber, location.mapLayer).Contains(place);
      Watched& watch = watched[enemy->id()];
      if (watch.since == 0 || Distance(place, watch.place) > 3 ||
          enemy->kind() == Combatant::Kind::SeaMonster)
        watch = {place, time + 1};
      if (time + 1 - watch.since < kIdle) continue;
      ++idle;
      std::printf("%s lies at %.1f %.1f on %s\n", enemy->InternalName().c_str(), place.x, place.y,
                  location.MapCode().c_str());
      watch.since = time + 1;
    }
  }
  std::printf(
      "%d minutes: %d times aground, %d with the hull over a beach, %d off the map, %d idle, %d lines of "
      "the spawner\n",
      minutes, aground, beached, astray, idle, rescues);
}
