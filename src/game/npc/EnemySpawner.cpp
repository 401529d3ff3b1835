/*
 * Keeps a roster of enemies for each map and gives them bodies only while captains are near. Sweep
 * goes over the rosters at intervals, brings back the dead whose time has come and puts lines into
 * two queues; OnFrame then handles one queued line a frame through Materialize or Dematerialize.
 * The queues hold bare pointers into the rosters, so a line must not be removed while a queue
 * still holds it. With virtualizePopulation off, IsMet is true everywhere and the distance to
 * captains no longer matters.
 */
#include "game/npc/EnemySpawner.h"

#include <algorithm>

#include "base/Random.h"
#include "common/maps/MapContents.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/WorldBlocker.h"
#include "engine/Clock.h"
#include "net/Network.h"

namespace {

bool AnyWithin(const std::vector<Vec2>& captains, Vec2 place, float distance) {
  return std::ranges::any_of(
      captains, [&](Vec2 captain) { return (captain - place).SquaredLength() <= distance * distance; });
}

}  // namespace

void EnemySpawner::OnStart() {
  if (!Network::Current().IsServer()) return SetEnabled(false);
  FillRoster();
  size_t count = 0;
  for (const auto& [id, map] : maps_) count += map.roster.size();
  LogInfo("[{}] Sanal roster kuruldu: {} (canlı obje YOK, yakınlıkla canlanacaklar).", TypeName(), count);
}

std::vector<Vec2> EnemySpawner::CaptainsOn(int32_t mapNumber, int32_t mapLayer) {
  std::vector<Vec2> places;
  for (const auto* player : MapContents::GetPlayersOnMap(mapNumber, mapLayer))
    places.push_back(player->object().position().Flat());
  return places;
}

// ---- The roster

void EnemySpawner::AddToRoster(const std::string& prefab, int32_t count, int32_t mapNumber,
                               int32_t mapLayer) {
  std::list<Virtual>& roster = RosterOf(mapNumber, mapLayer);
  for (; count > 0; --count) {
    const Vec2 place = GetRandomSpawnPosition(mapNumber, mapLayer);
    // Stored at once, so that the next place drawn can keep its spacing from this one.
    roster.push_back({.prefab = prefab, .mapNumber = mapNumber, .mapLayer = mapLayer, .pos = place});
  }
}

int32_t EnemySpawner::RemoveFromRoster(const std::function<bool(const Virtual&)>& which) {
  size_t removed = 0;
  for (auto& [id, map] : maps_) removed += std::erase_if(map.roster, which);
  // They may have stood there. The next sweep asks again for the others.
  spawnQueue_.clear();
  despawnQueue_.clear();
  // A line still marked as queued with no queue holding it would be passed over by every later
  // sweep.
  for (auto& [id, map] : maps_) {
    for (Virtual& enemy : map.roster) enemy.isQueued = false;
  }
  return static_cast<int32_t>(removed);
}

void EnemySpawner::ServerNotifyKilled(Enemy& enemy) {
  OnKilled(enemy);
  const auto* location = enemy.object().Get<MapLocationOnline>();
  for (Virtual& line : RosterOf(location->mapNumber, location->mapLayer)) {
    if (line.live.Get() != &enemy) continue;
    line.live = nullptr;
    line.alive = false;
    // In network time, because Sweep compares it with that clock and not with the game time that
    // paces OnFrame.
    line.respawnAt = Clock::Current().NetworkTime() + respawnDelay;
  }
}

// ---- Places

Vec2 EnemySpawner::PlaceOf(const Virtual& enemy) {
  return enemy.live ? enemy.live->object().position().Flat() : enemy.pos;
}

Rect EnemySpawner::GetBoundsFor(int32_t mapNumber, int32_t mapLayer) {
  const MapGridLayout* grid = MapGridLayout::Instance();
  return grid ? grid->GetMapBounds(mapNumber, mapLayer) : Rect::FromCenter({}, {100, 100});
}

bool EnemySpawner::TooCloseToOther(const std::list<Virtual>& roster, Vec2 place, float spacing,
                                   const Virtual* mover) const {
  return std::ranges::any_of(roster, [&](const Virtual& other) {
    // The mover's own old place must not hold it back, and the dead take up no room.
    if (&other == mover || !other.alive) return false;
    return (PlaceOf(other) - place).SquaredLength() < spacing * spacing;
  });
}

Vec2 EnemySpawner::GetRandomSpawnPosition(int32_t mapNumber, int32_t mapLayer, const Virtual* mover) {
  Random& random = Random::Current();
  const Rect bounds = GetBoundsFor(mapNumber, mapLayer), open = bounds.Grown(-rules_.edgePadding);
  const std::vector<Vec2> captains = CaptainsOn(mapNumber, mapLayer);
  const std::list<Virtual>& roster = RosterOf(mapNumber, mapLayer);
  // Each pass has its own distances and number of tries, and a later one runs only when all tries
  // before it failed. If no pass finds a place, clear water near the map's centre is taken,
  // without regard to captains or other enemies.
  for (const PlacePass& pass : rules_.passes) {
    for (int i = 0; i < pass.tries; ++i) {
      const float x = random.Range(open.min.x, open.max.x);
      const Vec2 place = {x, random.Range(open.min.y, open.max.y)};
      if (!WorldBlocker::IsBlockedRadius(place, pass.shore) &&
          !AnyWithin(captains, place, pass.fromCaptains) &&
          !TooCloseToOther(roster, place, pass.spacing, mover))
        return place;
    }
  }
  return WorldBlocker::GetNearestClearWater(bounds.Center(), rules_.leastShore);
}

// ---- Bodies come and go with the captains, one in a frame

void EnemySpawner::OnFrame() {
  const double now = Clock::Current().GameTime();
  if (now >= nextSweep_) {
    nextSweep_ = now + sweepInterval;
    Sweep();
  }
  if (!spawnQueue_.empty()) {
    Virtual& enemy = *spawnQueue_.front();
    spawnQueue_.pop_front();
    enemy.isQueued = false;
    // Frames may have passed since the sweep, so the conditions are tested anew. The mark is
    // already cleared, so a refused line can be queued again.
    if (enemy.alive && !enemy.live && AllowsSpawn(enemy)) Materialize(enemy);
  } else if (!despawnQueue_.empty()) {
    Virtual& enemy = *despawnQueue_.front();
    despawnQueue_.pop_front();
    enemy.isQueued = false;
    if (!enemy.live || IsBusy(*enemy.live)) return;
    const Vec2 place = enemy.live->object().position().Flat();
    if (!IsMet(CaptainsOn(enemy.mapNumber, enemy.mapLayer), place, despawnRadius)) Dematerialize(enemy);
  }
}

void EnemySpawner::Sweep() {
  const double now = Clock::Current().NetworkTime();
  for (auto& [id, map] : maps_) {
    // A map without captains is still swept while it has bodies, or these would never be put away.
    // On a skipped map the dead simply wait for the first sweep after a captain arrives.
    const bool isIdle = !map.hasBodies && MapContents::GetPlayersOnMap(id.first, id.second).empty();
    if (isIdle && virtualizePopulation) continue;
    SweepMap(map, CaptainsOn(id.first, id.second), now);
  }
}

void EnemySpawner::SweepMap(Map& map, const std::vector<Vec2>& captains, double now) {
  // Counted for this map alone: with a limit of 5, two maps can queue 10 in the same sweep.
  int32_t spawns = 0, despawns = 0;
  bool hasMovedOn = false;  // one in each sweep is enough
  map.hasBodies = false;
  for (Virtual& enemy : map.roster) {
    if (!enemy.alive) {
      if (now < enemy.respawnAt) continue;
      enemy.pos = GetRandomSpawnPosition(enemy.mapNumber, enemy.mapLayer, &enemy);
      // Below 0 means that no hp is kept: Materialize then leaves the new body's hp as it was
      // made.
      enemy.hp = -1;
      enemy.alive = true;
    }
    if (IsMet(captains, PlaceOf(enemy), spawnRadius)) {
      enemy.metAt = now;
    } else if (!hasMovedOn && !captains.empty() && IsForgotten(enemy, now)) {
      // Whoever sails out of a captain's reach falls asleep there. Were it for good, the sea around one who
      // stays in a corner would soon be empty.
      if (enemy.live) Dematerialize(enemy);
      // Has to follow Dematerialize, which writes the old body's place into pos.
      enemy.pos = GetRandomSpawnPosition(enemy.mapNumber, enemy.mapLayer, &enemy);
      // Starts the wait anew; otherwise the next sweep could move the same enemy again.
      enemy.metAt = now;
      hasMovedOn = true;
    }
    if (enemy.live) {
      map.hasBodies = true;
      Tend(enemy);
      if (enemy.isQueued || despawns >= maxDespawnsPerSweep || IsBusy(*enemy.live) ||
          IsMet(captains, enemy.live->object().position().Flat(), despawnRadius))
        continue;
      ++despawns;
      despawnQueue_.push_back(&enemy);
    } else {
      if (enemy.isQueued || spawns >= maxSpawnsPerSweep || !AllowsSpawn(enemy) ||
          !IsMet(captains, enemy.pos, spawnRadius))
        continue;
      ++spawns;
      spawnQueue_.push_back(&enemy);
    }
    // Only lines just put into a queue get here; the others have left through continue.
    enemy.isQueued = true;
  }
}

bool EnemySpawner::IsMet(const std::vector<Vec2>& captains, Vec2 place, float radius) const {
  return !virtualizePopulation || AnyWithin(captains, place, radius);
}

bool EnemySpawner::IsForgotten(const Virtual& enemy, double now) const {
  return now >= enemy.metAt + restlessAfter && !(enemy.live && IsBusy(*enemy.live));
}

void EnemySpawner::Materialize(Virtual& enemy) {
  enemy.pos = WorldBlocker::GetNearestClearWater(enemy.pos, rules_.leastShore);
  // The kept hp is set through the prepare step, which Spawn runs before the body goes to the
  // network.
  enemy.live = Spawn(enemy.prefab, enemy.pos, enemy.mapNumber, enemy.mapLayer, [&enemy](Enemy& body) {
    if (enemy.hp >= 0) body.currentHp = enemy.hp;
  });
  enemy.stuckSince = -1;
  // The last sweep may have seen no body here. Should the captains leave before the next one, the
  // map would count as idle and this body would stay.
  maps_[{enemy.mapNumber, enemy.mapLayer}].hasBodies = true;
}

void EnemySpawner::Dematerialize(Virtual& enemy) {
  // Place and hp are read before Destroy, since the line needs them for its next body.
  enemy.pos = enemy.live->object().position().Flat();
  if (keepsHp) enemy.hp = enemy.live->currentHp;
  enemy.live->object().Destroy();
}

Enemy& EnemySpawner::Spawn(const std::string& prefab, Vec2 place, int32_t mapNumber, int32_t mapLayer,
                           const std::function<void(Enemy&)>& prepare) {
  Enemy& enemy = Make(prefab, place);
  enemy.ownerSpawner = *this;
  auto& location = *enemy.object().Get<MapLocationOnline>();
  location.mapNumber = mapNumber;
  location.mapLayer = mapLayer;
  if (prepare) prepare(enemy);
  // Owner, map and the caller's changes are all in place before the network learns of the object.
  Network::Current().Spawn(enemy.object());
  return enemy;
}
