// Fills the maps with enemies. Each one is a line in the roster of its map, and a thing in the world only
// while a captain is near: thousands of them cost nothing where nobody sails. One that was sunk comes back
// after a while, somewhere else.
//
// NpcSpawner and MonsterSpawner are the two; what is different between them are settings and a few overrides.
#pragma once

#include <deque>
#include <functional>
#include <list>
#include <map>
#include <string>

#include "base/Vector.h"
#include "engine/Component.h"
#include "game/npc/Enemy.h"

class EnemySpawner : public Component {
 public:
  // ---- The designers' settings. Seconds, and units from a captain's ship
  bool virtualizePopulation = true;  // else all of them are in the world at any time
  float respawnDelay = 10;
  float spawnRadius = 75, despawnRadius = 95;  // apart, so that nobody comes and goes at the edge
  float sweepInterval = 0.75f;
  float restlessAfter = 60;  // for so long one that nobody meets stays where it is
  int32_t maxSpawnsPerSweep = 12, maxDespawnsPerSweep = 12;  // of each map
  bool keepsHp = true;                                       // while nobody is near

  // From Enemy.
  void ServerNotifyKilled(Enemy& enemy);

  void OnStart() override;
  void OnFrame() override;

 protected:
  struct Virtual {
    std::string prefab;  // of the designers' record
    int32_t mapNumber = 1, mapLayer = 1;
    Vec2 pos;
    int32_t hp = -1;  // as it left the world; −1 is a whole hull
    bool alive = true;
    double respawnAt = 0;  // network time
    double metAt = 0;      // network time when a captain was last near
    Ref<Enemy> live;
    bool isQueued = false;
    // Since when it has not come on.
    Vec2 stuckPos;
    double stuckSince = -1;
  };

  // Where an enemy may appear: so many tries for a place with that much water round it, that far from others
  // and from captains; then the next, less wanted kind of place.
  struct PlacePass {
    int tries;
    float shore, spacing, fromCaptains;
  };
  struct PlaceRules {
    float edgePadding;
    std::vector<PlacePass> passes;
    float leastShore;
  };
  explicit EnemySpawner(PlaceRules rules) : rules_(std::move(rules)) {}

  // ---- What the two kinds add
  virtual void FillRoster() = 0;
  // In the world, but not on the network yet.
  virtual Enemy& Make(const std::string& prefab, Vec2 place) = 0;
  virtual bool AllowsSpawn(const Virtual&) const { return true; }
  virtual bool IsBusy(const Enemy&) const { return false; }
  virtual void Tend(Virtual&) {}  // one that is in the world, at each sweep
  virtual void OnKilled(Enemy&) {}

  // ---- For them
  void AddToRoster(const std::string& prefab, int32_t count, int32_t mapNumber, int32_t mapLayer);
  // `prepare` changes it before anybody sees it.
  Enemy& Spawn(const std::string& prefab, Vec2 place, int32_t mapNumber, int32_t mapLayer,
               const std::function<void(Enemy&)>& prepare = {});
  int32_t RemoveFromRoster(const std::function<bool(const Virtual&)>& which);
  std::list<Virtual>& RosterOf(int32_t mapNumber, int32_t mapLayer) {
    return maps_[{mapNumber, mapLayer}].roster;
  }
  static Vec2 PlaceOf(const Virtual& enemy);
  static Rect GetBoundsFor(int32_t mapNumber, int32_t mapLayer);
  Vec2 GetRandomSpawnPosition(int32_t mapNumber, int32_t mapLayer, const Virtual* mover = nullptr);

 private:
  struct Map {
    std::list<Virtual> roster;
    bool hasBodies = false;  // in the world
  };
  void Sweep();
  void SweepMap(Map& map, const std::vector<Vec2>& captains, double now);
  bool TooCloseToOther(const std::list<Virtual>& roster, Vec2 place, float spacing,
                       const Virtual* mover) const;
  // Near a captain, so that it has to be in the world.
  bool IsMet(const std::vector<Vec2>& captains, Vec2 place, float radius) const;
  bool IsForgotten(const Virtual& enemy, double now) const;
  void Materialize(Virtual& enemy);
  void Dematerialize(Virtual& enemy);
  static std::vector<Vec2> CaptainsOn(int32_t mapNumber, int32_t mapLayer);

  const PlaceRules rules_;
  std::map<std::pair<int32_t, int32_t>, Map> maps_;
  std::deque<Virtual*> spawnQueue_, despawnQueue_;
  double nextSweep_ = 0;
};
